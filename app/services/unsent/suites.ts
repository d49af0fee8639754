import { Injectable, inject } from '@angular/core';
import { config } from '../../common/config.ts';
import { NetworkManager } from '../networkManager.ts';
import { quietly } from '../networkRules.ts';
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
  private readonly networkManager = inject(NetworkManager);

  async ask({ path, params, isAwaited }: Suite): Promise<void> {
    const how = isAwaited ? untilItArrives : quietly;
    await this.networkManager
      .http({ url: `${config.getApiUrl}${path}`, params, ...how })
      .catch(console.error);
  }
}
