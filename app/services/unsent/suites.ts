import { Injectable, inject } from '@angular/core';
import { config } from '../../common/config.ts';
import { NetworkManager } from '../networkManager.ts';
import { quietly } from '../networkRules.ts';
import type { Suite } from './unsent.ts';

/** What the server is asked after a save. Nobody waits for it, and the next such save makes good a failure. */
@Injectable({ providedIn: 'root' })
export class Suites {
  private readonly networkManager = inject(NetworkManager);

  async ask({ path, params }: Suite): Promise<void> {
    await this.networkManager
      .http({ url: `${config.getApiUrl}${path}`, params, ...quietly })
      .catch(console.error);
  }
}
