import { Capacitor } from '@capacitor/core';
import { Injectable, inject } from '@angular/core';
import type { UserManager } from 'oidc-client-ts';
import { AppConfig } from './config.ts';
import { DeviceStore } from './deviceStore.ts';

/** Talks to the partner identity server. The library for it is loaded only when someone signs in that way. */
@Injectable({ providedIn: 'root' })
export class PartnerClient {
  private readonly environment = inject(AppConfig).environment;
  private manager?: Promise<UserManager>;
  /** What the partner has given is the browser's, as our own session is: any tab ends it. */
  private readonly store = new DeviceStore('partner');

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
    if (!(await this.known()).length) return undefined;
    const user = await (await this.client()).getUser();
    return user?.expired ? undefined : user?.id_token;
  }

  /** Ends when nothing is left here by which somebody would be signed in again; nobody waits for the partner. */
  async logout(): Promise<void> {
    const known = await this.known();
    if (!known.length) return;
    await this.store.set(known.map(([key]) => [key, undefined]));
    for (const [, user] of known) void this.endSession(JSON.parse(user) as Tokens);
  }

  private async endSession({ id_token = '', access_token, refresh_token }: Tokens): Promise<void> {
    try {
      const { kcClientId, kcRevocationEndpoint } = this.environment;
      const body = new URLSearchParams({ token: refresh_token ?? access_token ?? '', client_id: kcClientId });
      await fetch(fullAddress(kcRevocationEndpoint), { method: 'POST', body });
      const address = await (await this.client()).metadataService.getEndSessionEndpoint();
      const query = new URLSearchParams({ id_token_hint: id_token });
      if (address) await fetch(`${address}?${query}`, { mode: 'no-cors', credentials: 'include' });
    } catch (error) {
      console.error('revokeTokenAndLogout', error instanceof Error ? error.message : '');
    }
  }

  /** The partner's users whose tokens are here; without a readable store there are none. */
  private async known(): Promise<(readonly [key: string, user: string])[]> {
    const entries = await this.store.getAll().catch(() => new Map<string, string>());
    return [...entries].filter(([key]) => key.startsWith('oidc.user:'));
  }

  private client(): Promise<UserManager> {
    this.manager ??= this.createClient();
    this.manager.catch(() => (this.manager = undefined));
    return this.manager;
  }

  private async createClient(): Promise<UserManager> {
    const { UserManager, WebStorageStateStore } = await import('oidc-client-ts');
    // A browser that plays a phone could not open the application's own addresses.
    const isInstalled = Capacitor.isNativePlatform();
    const { kcIssuer, kcClientId, kcRedirectUri, kcRedirectUriMobile } = this.environment;
    const { store } = this;
    return new UserManager(
      {
        authority: fullAddress(kcIssuer),
        client_id: kcClientId,
        redirect_uri: isInstalled ? kcRedirectUriMobile : fullAddress(kcRedirectUri),
        response_type: 'code',
        scope: 'openid email profile',
        userStore: {
          get: async (key) => (await store.getAll()).get(`oidc.${key}`) ?? null,
          set: (key, value) => store.set([[`oidc.${key}`, value]]),
          getAllKeys: async () => [...(await store.getAll()).keys()].map((key) => key.replace('oidc.', '')),
          async remove(key) {
            const value = await this.get(key);
            await store.set([[`oidc.${key}`, undefined]]);
            return value;
          },
        },
        // The tab that leaves for the partner's page is the one that comes back.
        stateStore: new WebStorageStateStore({ store: sessionStorage }),
      },
      isInstalled ? inBrowserView : undefined,
    );
  }
}

interface Tokens {
  readonly id_token?: string;
  readonly access_token?: string;
  readonly refresh_token?: string;
}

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
