import { Injectable, inject } from '@angular/core';
import type { UserManager } from 'oidc-client-ts';
import { AppConfig } from './config.ts';
import { nativePlatform } from './platform.ts';

/** Talks to the partner identity server. The library for it is loaded only when someone signs in that way. */
@Injectable({ providedIn: 'root' })
export class PartnerClient {
  private readonly environment = inject(AppConfig).environment;
  private manager?: Promise<UserManager>;

  /** Leads to the partner's sign-in page. */
  async login(locale: string): Promise<void> {
    await (await this.client()).signinRedirect({ ui_locales: locale });
  }

  /** The ID token that an address brings back from the partner, or one that is still valid. */
  async idToken(address: string): Promise<string | undefined> {
    const answer = new URL(address).searchParams;
    if (answer.has('state') && (answer.has('code') || answer.has('error'))) {
      return (await (await this.client()).signinCallback(address))?.id_token;
    }
    if (!isKnown()) return undefined;
    const user = await (await this.client()).getUser();
    return user?.expired ? undefined : user?.id_token;
  }

  /** Ends the session at the partner too; nobody waits for it. */
  async logout(): Promise<void> {
    if (!isKnown()) return;
    try {
      const client = await this.client();
      const user = await client.getUser();
      // First of all: what stays here would sign in again at the next start.
      await client.removeUser();
      const { kcClientId, kcRevocationEndpoint } = this.environment;
      const token = user?.refresh_token ?? user?.access_token ?? '';
      const body = new URLSearchParams({ token, client_id: kcClientId });
      await fetch(fullAddress(kcRevocationEndpoint), { method: 'POST', body });
      const address = await client.metadataService.getEndSessionEndpoint();
      const query = new URLSearchParams({ id_token_hint: user?.id_token ?? '' });
      if (address) await fetch(`${address}?${query}`, { mode: 'no-cors', credentials: 'include' });
    } catch (error) {
      console.error('revokeTokenAndLogout', error instanceof Error ? error.message : '');
    }
  }

  private client(): Promise<UserManager> {
    this.manager ??= this.createClient();
    this.manager.catch(() => (this.manager = undefined));
    return this.manager;
  }

  private async createClient(): Promise<UserManager> {
    const { UserManager, WebStorageStateStore } = await import('oidc-client-ts');
    const { kcIssuer, kcClientId, kcRedirectUri, kcRedirectUriMobile } = this.environment;
    const store = new WebStorageStateStore({ store: sessionStorage });
    return new UserManager(
      {
        authority: fullAddress(kcIssuer),
        client_id: kcClientId,
        redirect_uri: nativePlatform() ? kcRedirectUriMobile : fullAddress(kcRedirectUri),
        response_type: 'code',
        scope: 'openid email profile',
        userStore: store,
        stateStore: store,
      },
      nativePlatform() ? inBrowserView : undefined,
    );
  }
}

/** The library keeps the partner's tokens no longer than the tab lives. */
const isKnown = (): boolean => Object.keys(sessionStorage).some((key) => key.startsWith('oidc.user:'));

const fullAddress = (address: string): string => new URL(address, document.baseURI).href;

/** On a phone the partner's pages open beside the application, which goes on living. */
const inBrowserView = {
  prepare: async () => {
    const { Browser } = await import('@capacitor/browser');
    const navigate = async ({ url }: { url: string }) => Browser.open({ url }).then(() => ({ url }));
    return { navigate, close: () => void Browser.close() };
  },
  callback: async () => undefined,
};
