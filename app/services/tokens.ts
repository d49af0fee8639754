import { Injectable, inject } from '@angular/core';
import { type Renewal, renewAlone, shareRenewals } from '#bridge/renewals';
import { readStored, refreshLock, writeStored } from '#bridge/storage';
import { config } from '../common/config.ts';
import { NetworkManager } from './networkManager.ts';
import { judgeHttp } from './networkRules.ts';

/** What the token endpoint answers. */
interface Grant {
  readonly access_token?: string;
  readonly refresh_token?: string;
  /** Seconds. */
  readonly expires_in?: number;
}

const minute = (time: number) => Math.floor(time / 60000);

/** A token is renewed from four minutes before its last minute on; one without a known end, at once. */
export const isAboutToExpire = (expiry: number | undefined, now: number): boolean =>
  expiry === undefined || minute(expiry) - 4 <= minute(now);

/** Fields of a form; those without a value are left out. A space becomes %20. */
export const formEncoded = (fields: Record<string, string | null>): string =>
  Object.entries(fields)
    .filter((field): field is [string, string] => field[1] !== null)
    .map((field) => field.map(encodeURIComponent).join('='))
    .join('&');

export interface RefreshResult {
  readonly valid: boolean;
  /** The session cannot go on: sign out. */
  readonly autologout?: boolean;
}

/** The session's tokens, which the shell and every tab renew in turn: what was stored last is always the right one. */
@Injectable({ providedIn: 'root' })
export class Tokens {
  private readonly networkManager = inject(NetworkManager);
  private expiry?: number;
  private renewing?: Promise<RefreshResult | false>;
  private readonly tell = shareRenewals((renewal) => this.take(renewal));

  get access(): string | null {
    return readStored('accessToken') || null;
  }

  get refresh(): string | null {
    return readStored('refreshToken') || null;
  }

  /** Those of a session that has just begun serve while they are renewed. */
  trustNew(): void {
    this.expiry = Date.now() + 10 * 60_000;
  }

  /** True as long as no expiry is known. */
  isAboutToExpire(): boolean {
    return isAboutToExpire(this.expiry, Date.now());
  }

  /**
   * Asks for new tokens, once; callers at the same time share one grant. False: there is nothing to renew. Rejects while
   * the server can't be reached.
   */
  renew(fromLogin: boolean): Promise<RefreshResult | false> {
    const before = this.refresh;
    // One after the other, each with the newest token.
    return (this.renewing ??= renewAlone(refreshLock, () => this.grant(fromLogin, before)).finally(
      () => (this.renewing = undefined),
    ));
  }

  /** Another tab, or the shell, has renewed the session that this page works in. */
  private take({ replaced, accessToken, refreshToken, expiry }: Renewal): void {
    if (this.refresh !== replaced && this.refresh !== refreshToken) return;
    writeStored('accessToken', accessToken);
    writeStored('refreshToken', refreshToken);
    this.expiry = expiry;
  }

  private async grant(fromLogin: boolean, before: string | null): Promise<RefreshResult | false> {
    const refreshToken = this.refresh;
    if (!refreshToken) return false;
    if (refreshToken !== before && !this.isAboutToExpire()) return { valid: true };
    try {
      const { data } = await this.networkManager.http<Grant>({
        method: 'POST',
        url: `${config.hostName}/Token`,
        headers: { 'Content-Type': 'application/x-www-form-urlencoded;charset=utf-8' },
        timeout: 20000,
        ofSession: true,
        nbTryBeforeMessage: 1,
        noRetryDialog: true,
        data: formEncoded({
          grant_type: 'refresh_token',
          refresh_token: refreshToken,
          client_id: `${config.client_id};${readStored('deviceId')}`,
          device_info: readStored('deviceInfo'),
          v: config.version,
          private_key: readStored('module'),
        }),
      });
      if (data.access_token) {
        writeStored('accessToken', data.access_token);
        this.expiry = data.expires_in === undefined ? undefined : Date.now() + data.expires_in * 1000;
      }
      const { access_token: accessToken, refresh_token: renewed } = data;
      if (renewed) writeStored('refreshToken', renewed);
      if (!accessToken || !renewed) return { valid: false };
      this.tell({ replaced: refreshToken, accessToken, refreshToken: renewed, expiry: this.expiry });
      return { valid: true };
    } catch (error) {
      // A server that is away for a moment must not end the session.
      if (judgeHttp({ ofSession: true })(error, true) === 'retry') throw error;
      return { valid: false, autologout: !fromLogin };
    }
  }
}
