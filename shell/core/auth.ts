import { Injectable, inject } from '@angular/core';
import { type Renewal, renewAlone, shareRenewals } from '#bridge/renewals';
import { refreshLock, writeStored } from '#bridge/storage';
import { UnsavedText } from '#bridge/unsaved';
import { HttpAborted, HttpFailure } from '#kit/http/http';
import { AlertService } from './alert.ts';
import { type Authentication, convertAuthentication, profilesOf } from './authentication.ts';
import { AppConfig } from './config.ts';
import { EventBus } from './eventBus.ts';
import { dropFrame, keepsBack } from './frame.ts';
import { LoadingService } from './loading.ts';
import { ModalService } from './modal.ts';
import { modals } from './modals.ts';
import { NetworkManager, type NetworkRequest } from './networkManager.ts';
import { PartnerClient } from './partnerClient.ts';
import { nativePlatform } from './platform.ts';
import { messageOf, refusalOf } from './refusal.ts';
import { StorageService } from './storage.ts';
import { type Claims, claimsOf, isExpired } from './token.ts';
import { Unsaved } from './unsaved.ts';

type Form = Readonly<Record<string, string | undefined>>;

/** The shell's only door to the token endpoint and to the account endpoints. */
@Injectable({ providedIn: 'root' })
export class AuthService {
  private readonly alert = inject(AlertService);
  private readonly config = inject(AppConfig);
  private readonly events = inject(EventBus);
  private readonly loading = inject(LoadingService);
  private readonly modal = inject(ModalService);
  private readonly network = inject(NetworkManager);
  private readonly partner = inject(PartnerClient);
  private readonly storage = inject(StorageService);
  private readonly unsaved = inject(Unsaved);

  private refreshing?: Promise<boolean>;
  /** What was not saved is in its place. */
  kept: Promise<void> = Promise.resolve();
  /** The tabs of a browser share one session. */
  private readonly tabs = new BroadcastChannel(this.storage.name);
  private readonly tellRenewal = shareRenewals((renewal) => void this.take(renewal));

  constructor() {
    this.network.renewToken = () => this.renew();
    this.tabs.onmessage = ({ data }) => data !== this.storage.email() && void this.startAnew(data);
  }

  /** The work of the last session ends at once: its refused calls would end the new one. */
  private async startAnew(email: string): Promise<void> {
    this.keepUnsaved(dropFrame());
    writeStored('sessionEnd', email || !this.storage.email() ? null : 'elsewhere');
    this.network.endSession();
    await this.kept;
    location.assign('/');
  }

  /**
   * For the next session of the same user in this tab: what the frame gives, and what the shell's own pages hold. To be
   * called before the session is cleared.
   */
  keepUnsaved(text: string | undefined): void {
    const key = this.storage.private_key();
    if (!key) return;
    const own = this.unsaved.keep(key);
    const ofFrame = text && new UnsavedText('app').keep(text, key);
    this.kept = Promise.all([this.kept, own, ofFrame]).then(
      () => undefined,
      (error: unknown) => console.error(error),
    );
  }

  /** Tabs that still show somebody else's session, or none, start anew and find this one. */
  tellOtherTabs(): void {
    this.tabs.postMessage(this.storage.email());
  }

  /**
   * A refusal rejects with the `HttpFailure`, which `handleLoginError` explains. The suffix "SMS" asks for a code by
   * SMS; the code then comes back as suffix.
   */
  login(
    username: string,
    password: string,
    otpCode?: string,
    suffix?: string,
    signal?: AbortSignal,
  ): Promise<{ username: string }> {
    const name = suffix ? `${username};${suffix}` : username;
    return this.getToken(
      { grant_type: 'password', username: name, password, ...this.client(), otpCode },
      signal,
    );
  }

  /** Exchanges the ID token of the partner identity server. */
  loginPartner(idToken: string, otpCode?: string): Promise<{ username: string }> {
    return this.getToken({
      grant_type: 'password',
      username: idToken,
      password: this.config.environment.partnerMarker,
      ...this.client(),
      otpCode,
    });
  }

  /** Signs in by any grant; the first profile is applied. A late answer to whom has left signs nobody in. */
  async getToken(form: Form, signal?: AbortSignal): Promise<{ username: string }> {
    // The server may send a code to someone who signs in from a new place: a second grant would send a second one.
    // Whoever waits can still close the sign-in, which shows by itself that it waits.
    const claims = await this.grant(form, { once: true, signal, timeBeforelongLoadingMessage: -1 });
    const username = String(claims['unique_name'] ?? '');
    const profiles = profilesOf(claims);
    await Promise.all([
      this.storage.goOnline(),
      this.storage.loginPending.set('true'),
      this.storage.email.set(username),
      this.storage.authentication.set(profiles.length ? JSON.stringify(profiles) : ''),
    ]);
    await this.apply(profiles[0]);
    return { username };
  }

  /** The user's profiles with all that the server knows of them; a token tells only a part. */
  async getProfiles(): Promise<Authentication[]> {
    const { data } = await this.network.checkHttp<Record<string, unknown>[]>({
      url: `${this.config.hostName}api/Account/Modules`,
      headers: this.network.withProfile(),
    });
    return data.map(convertAuthentication);
  }

  /** Works as this profile from now on. */
  async apply(profile: Authentication | undefined): Promise<void> {
    const { storage } = this;
    await Promise.all([
      storage.selected_person_id.set(profile?.personId ?? ''),
      storage.person_id.set(profile?.personId ?? '0'),
      storage.client_id.set(profile?.clientId ?? '0'),
      storage.private_key.set(profile?.privateKey ?? ''),
      storage.personne_type.set(profile?.personType ?? ''),
      storage.client_type.set(profile?.clientType ?? ''),
      storage.locale_id.set(profile?.localeId ?? ''),
      storage.roles.set(profile?.roles ?? ''),
    ]);
  }

  /**
   * True when a new access token is there, or when offline needs none; false without a refresh token. All who ask
   * meanwhile, in any tab, get the one result. A refusal signs out.
   */
  refresh_token(): Promise<boolean> {
    this.refreshing ??= this.refreshUntilAnswered().finally(() => (this.refreshing = undefined));
    return this.refreshing;
  }

  /** A lost connection is no reason to lose the session: it goes on when the server can be reached again. */
  private async refreshUntilAnswered(): Promise<boolean> {
    for (;;) {
      try {
        return await this.network.untilAnswered(() => this.renew());
      } catch (error) {
        if (await this.wantsToRetry(error)) continue;
        this.events.publish('internal_logout');
        throw error;
      }
    }
  }

  /** One try. False: there is no session any more. */
  private async renew(): Promise<boolean> {
    try {
      return await renewAlone(refreshLock, () => this.refresh());
    } catch (error) {
      if (error instanceof HttpAborted) return false; // she has signed out meanwhile
      if (!(error instanceof HttpFailure && [400, 401, 403].includes(error.status))) throw error;
      this.events.publish('internal_logout');
      return false;
    }
  }

  /** No answer is a way out of the question: the escape key must sign nobody out. */
  private async wantsToRetry(error: unknown): Promise<boolean> {
    const hasCopies = await this.storage.hasOfflineCopies();
    const answer = await this.alert.show({
      message: messageOf(error),
      buttons: [
        { id: 'retry', text: 'RETRY' },
        ...(hasCopies ? [{ id: 'offline', text: 'OFFLINE_MODE' }] : []),
        { id: 'logout', text: 'LOGOUT' },
      ],
    });
    if (answer?.button === 'offline') await this.storage.returnToCopies();
    return answer?.button === 'retry';
  }

  private async refresh(): Promise<boolean> {
    const { storage } = this;
    const before = storage.token();
    await storage.loadCache();
    if (!(await storage.isOnline())) return true;
    // Another tab was faster.
    if (storage.token() !== before && !isExpired(storage.token())) return true;
    const replaced = storage.refresh_token();
    if (!replaced) return false;
    const claims = await this.grant(
      {
        grant_type: 'refresh_token',
        ...this.client(),
        refresh_token: replaced,
        private_key: storage.private_key(),
      },
      { nbTryBeforeMessage: 1, noRetryDialog: true },
    );
    this.tellRenewal({ replaced, accessToken: storage.token(), refreshToken: storage.refresh_token() });
    await this.keepProfile(claims);
    return true;
  }

  /** The frame, or another tab, has renewed the session. */
  private async take(renewal: Renewal): Promise<void> {
    if (this.storage.refresh_token() === renewal.replaced) await this.storage.renew(renewal);
  }

  /**
   * A renewed token may tell of other rights. The open work stays with its profile: when that is gone, the server
   * refuses its key, and the next start asks for another.
   */
  private async keepProfile(claims: Claims): Promise<void> {
    const { storage } = this;
    await storage.authentication.set(JSON.stringify(profilesOf(claims)));
    const profile = storage.getCurrentAuthentication();
    if (profile?.privateKey !== storage.private_key()) return;
    const clientType = profile.clientType === '0' ? storage.client_type() : profile.clientType;
    await this.apply({ ...profile, clientType });
  }

  /**
   * Offline the stored session is enough, however old; so it is over the daily work, which renews it as it needs it: a
   * question whether to try again would cover attendance. Never fails.
   */
  async isAuthenticated(): Promise<boolean> {
    try {
      const [online] = await Promise.all([this.storage.isOnline(), this.storage.loadCache()]);
      if (!online || keepsBack()) return !!this.storage.refresh_token();
      if (!isExpired(this.storage.token())) return true;
      // Who has none to renew waits for no other tab that renews its own: the sign-in page would stay covered.
      if (!this.storage.refresh_token()) return false;
      // The server has just accepted the session: a device whose clock is wrong must not say otherwise.
      return await this.refresh_token();
    } catch (error) {
      console.error('error refreshing token', error instanceof Error ? error.message : '');
      return false;
    }
  }

  /**
   * Ends the session at the server and on this device; the saved user names stay. Whoever asks right after the call
   * finds no session any more: the sign-in page opens meanwhile.
   */
  async logout(): Promise<void> {
    this.network.endSession();
    void this.network.sayGoodbye({ method: 'POST', url: `${this.config.hostName}api/Account/Logout` });
    await Promise.all([this.storage.clear(), this.partner.logout()]);
    this.tellOtherTabs();
  }

  /** Ends the user's sessions on all her devices. False when the server could not be told: she must know. */
  async logoutEverywhere(): Promise<boolean> {
    const url = `${this.config.hostName}api/Account/Logout`;
    try {
      await this.network.sendOnce({ method: 'POST', url, params: { everywhere: true } });
      return true;
    } catch (failure) {
      await this.alert.messageConst(messageOf(failure));
      return false;
    }
  }

  private client(): Form {
    return {
      client_id: this.config.clientId,
      v: this.config.version,
      device_id: this.storage.deviceId(),
      device_info: this.storage.deviceInfo(),
    };
  }

  /** Sends a grant and keeps its tokens; the answer is what the access token says. */
  private async grant(form: Form, options: Partial<NetworkRequest>): Promise<Claims> {
    const fields = Object.entries(form).flatMap(([name, value]) =>
      value ? [`${name}=${encodeURIComponent(value)}`] : [],
    );
    const { status, data } = await this.network.checkHttp<Record<string, unknown> | null>({
      method: 'POST',
      url: `${this.config.hostName}token`,
      headers: { 'Content-Type': 'application/x-www-form-urlencoded;charset=utf-8' },
      data: fields.join('&'),
      ofSession: true,
      ...options,
    });
    if (options.signal?.aborted) throw new HttpAborted();
    const { access_token, refresh_token } = data ?? {};
    const claims = typeof access_token === 'string' && claimsOf(access_token);
    if (!claims || typeof refresh_token !== 'string') {
      throw new HttpFailure(status, null, 'The token endpoint has answered without tokens.');
    }
    const { refresh_token: replaced } = form;
    const { storage } = this;
    if (!replaced) {
      await Promise.all([storage.token.set(access_token), storage.refresh_token.set(refresh_token)]);
    } else if (!(await storage.renew({ replaced, accessToken: access_token, refreshToken: refresh_token }))) {
      throw new HttpAborted();
    }
    return claims;
  }

  createAccount(
    username: string,
    password: string,
    confirmPassword: string,
    external: boolean,
  ): Promise<unknown> {
    return this.network.checkHttp({
      method: 'POST',
      url: `${this.config.hostName}api/Account/Register`,
      data: { username, password, confirmPassword, external },
      once: true,
    });
  }

  sendConfirmation(username: string): Promise<boolean> {
    return this.ask('SendConfirmation', username);
  }

  /** Sends the e-mail by which the user chooses a new password. */
  reset(username: string): Promise<boolean> {
    return this.ask('SendResetPassword', username);
  }

  /** True when the server has sent the e-mail. */
  private async ask(action: string, username: string): Promise<boolean> {
    try {
      const { data } = await this.network.checkHttp({
        url: `${this.config.hostName}api/Account/${action}`,
        params: { userName: encodeURIComponent(username) },
        once: true,
      });
      return String(data) === '1';
    } catch {
      return false;
    }
  }

  /**
   * Explains a refused sign-in. The answer says how it goes on: "SMS" asks for a code by SMS, "SMS;" and a code brings
   * it, "logout" and "ok" leave it at that.
   */
  async handleLoginError(username: string, failure: unknown): Promise<string> {
    const { error } = refusalOf(failure);
    if (error === 'email_not_confirmed' && username) return this.offerConfirmation(username);
    if (error.includes('no_user_allows_from_this_ip')) return this.handleMFAError(error, failure, !!username);
    await this.alert.messageConst(messageOf(failure));
    return ['invalid_grant', 'email_blocked', 'otp_error'].includes(error) ? 'logout' : 'ok';
  }

  private async offerConfirmation(username: string): Promise<'ok'> {
    const again = await this.alert.messageWithActionOKCancel(
      'EMAIL_NOT_CONFIRMED',
      'CONFIRM_EMAIL_SENT',
      'SEND_CONFIRM_EMAIL_AGAIN',
    );
    if (!again) return 'ok';
    const done = this.loading.presentTranslated('SENDING_EMAIL');
    const sent = await this.sendConfirmation(username).finally(done);
    await this.alert.messageConst(sent ? 'CONFIRM_RESET_PASSWORD' : 'ERROR_RESET_PASSWORD');
    return 'ok';
  }

  /**
   * The account accepts no sign-in from here yet: by a code, or after someone has allowed it on a known device. A code
   * by SMS travels beside a user name, which a partner's sign-in has not.
   */
  private async handleMFAError(error: string, failure: unknown, bySms: boolean): Promise<string> {
    const selfPush = error.includes('_code_selfpush');
    if (selfPush && nativePlatform()) return ''; // the notification arrives on this very phone
    if (!selfPush && !error.includes('_code_push') && error.includes('_code')) {
      const code = await this.modal.open<string>(await modals.OtpComponent(), { sms: true }, '', true);
      return code ? `SMS;${code}` : '';
    }
    const answer = await this.alert.show({
      message: messageOf(failure),
      cssClass: 'ip-error',
      buttons: [
        { id: 'logout', text: 'OK' },
        ...(bySms && (selfPush || error.includes('_adm')) ? [{ id: 'SMS', text: 'SMS' }] : []),
      ],
    });
    return answer?.button ?? 'logout';
  }
}
