import { Injectable, inject } from '@angular/core';
import { currentDevice } from '#bridge/device';
import { Hub, type HubMethods } from '#kit/hubs/hub';
import { config } from '../common/config.ts';
import { Database } from './database.ts';
import { Security } from './security.ts';

const renewalInterval = 5 * 60_000;

/** Live connections to the hub server, with this session. */
@Injectable({ providedIn: 'root' })
export class Hubs {
  private readonly database = inject(Database);
  private readonly security = inject(Security);
  private lastRenewal = 0;

  /**
   * `onStart` runs each time the connection stands, also after a cut; when it fails, the connection begins anew. The
   * first one begins with `start()`.
   */
  open<H extends HubMethods>(name: string, onStart: () => unknown): Hub<H> {
    return new Hub<H>({
      address: config.hubHostName,
      name,
      credentials: () => this.credentials(),
      network: currentDevice()?.network,
      onStart,
      onError: (error) => this.recover(error),
    });
  }

  private async credentials() {
    const { security } = this;
    if (this.database.isOnline() && security.isAccessTokenAboutToExpired()) await security.refreshToken();
    return { token: security.getAccessToken() ?? '', headers: security.getSecurityHeaders() };
  }

  /** The server may have refused the token before its time. */
  private async recover(error: unknown): Promise<void> {
    console.warn('Hub:', error);
    if (!this.database.isOnline() || Date.now() - this.lastRenewal < renewalInterval) return;
    this.lastRenewal = Date.now();
    await this.security.refreshToken();
  }
}
