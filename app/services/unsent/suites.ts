import { Injectable, inject } from '@angular/core';
import { config } from '../../common/config.ts';
import { NetworkManager } from '../networkManager.ts';
import { quietly } from '../networkRules.ts';
import { KeptSaves } from './keptSaves.ts';
import type { Suite } from './unsent.ts';

/** Nobody is disturbed by it, and a lost call goes again. */
const untilItArrives = {
  isUnseen: true,
  nbTryBeforeMessage: Infinity,
  timeBeforelongLoadingMessage: -1,
} as const;

/** What the server is asked after a save. */
@Injectable({ providedIn: 'root' })
export class Suites {
  private readonly keptSaves = inject(KeptSaves);
  private readonly networkManager = inject(NetworkManager);

  /** `geste` names the save for its user. */
  async ask(puis: Suite, geste = ''): Promise<void> {
    const { path, params, isAwaited } = puis;
    const call = async () => {
      const how = isAwaited ? untilItArrives : quietly;
      await this.networkManager
        .http({ url: `${config.getApiUrl}${path}`, params, ...how })
        .catch(console.error);
      return true;
    };
    // This page may close before it arrives: the next one asks then.
    if (isAwaited) await this.keptSaves.during({ geste, puis }, [], call);
    else await call();
  }
}
