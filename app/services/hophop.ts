import { Injectable, inject } from '@angular/core';
import { config } from '../common/config.ts';
import { NetworkManager } from './networkManager.ts';
import { quietly } from './networkRules.ts';
import { Security } from './security.ts';

/** The pick-up app through which parents announce themselves. A question without an answer counts as a no. */
@Injectable({ providedIn: 'root' })
export class Hophop {
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  /** It is linked with the current installation. */
  active(): Promise<boolean> {
    return this.ask('hophop');
  }

  /** It answers. */
  online(): Promise<boolean> {
    return this.ask('hophoponline');
  }

  /** Parents announce arrivals and departures, through this app or otherwise. */
  notificationActive(): Promise<boolean> {
    return this.ask('notification');
  }

  private async ask(name: string): Promise<boolean> {
    const url = `${config.getApiUrl}presence/${name}`;
    const params = { installationId: this.security.getInstallationId() };
    try {
      return (await this.networkManager.http({ url, params, ...quietly })).data === true;
    } catch {
      return false;
    }
  }
}
