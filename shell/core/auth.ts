import { Injectable, inject } from '@angular/core';
import { jwtDecode } from 'jwt-decode';
import { send } from '../../kit/http/http.ts';
import { refreshLock } from '../../bridge/storage.ts';
import { type Authentication, convertAuthentication } from './authentication.ts';
import { AlertService } from './alert.ts';
import { AppConfig } from './config.ts';
import { EventBus } from './eventBus.ts';
import { LoadingService } from './loading.ts';
import { ModalService } from './modal.ts';
import { modals } from './modals.ts';
import { nativePlatform } from './platform.ts';
import { messageOf, refusalOf } from './refusal.ts';
import { StorageService } from './storage.ts';

interface Grant {
  readonly access_token: string;
  readonly refresh_token: string;
}
type Claims = Record<string, unknown> & { readonly exp?: number };
type Form = Record<string, string | undefined>;

/** The shell's only door to the token endpoint and to the account endpoints. */
@Injectable({ providedIn: 'root' })
export class AuthService {
  private readonly config = inject(AppConfig);
  private readonly storage = inject(StorageService);
  private readonly events = inject(EventBus);
  private readonly alert = inject(AlertService);
  private readonly loading = inject(LoadingService);
  private readonly modal = inject(ModalService);

  private refreshing: Promise<boolean> | undefined;

  /** A refusal rejects with the `HttpFailure`; its `data` holds `error` and `error_description`. */
  login(
    username: string,
    password: string,
    otpCode?: string,
    suffix?: string,
  ): Promise<{ username: string }> {
    return this.getToken({
      grant_type: 'password',
      username: suffix ? `${username};${suffix}` : username,
      password,
      client_id: this.config.clientId,
      v: this.config.version,
      device_id: this.storage.deviceId(),
      device_info: this.storage.deviceInfo(),
      otpCode,
    });
  }

  /** Sends a grant, then keeps its tokens and profiles; the first profile is applied. */
  async getToken(form: Form): Promise<{ username: string }> {
    const claims = await this.keepTokens(await this.grant(form));
    const username = String(claims['unique_name'] ?? '');
    const profiles = profilesOf(claims);
    await Promise.all([
      this.storage.email.set(username),
      this.storage.authentication.set(profiles.length ? JSON.stringify(profiles) : ''),
      this.storage.selected_person_id.set(''),
    ]);
    await this.apply(profiles[0]);
    return { username };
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
    this.events.publish('lang:change');
  }

  /** True when a new access token is there, or none is needed offline; false without a refresh token. */
  refresh_token(): Promise<boolean> {
    this.refreshing ??= navigator.locks
      .request(refreshLock, () => this.refresh())
      .finally(() => (this.refreshing = undefined));
    return this.refreshing;
  }

  private async refresh(): Promise<boolean> {
    const { config, storage } = this;
    await storage.loadCache();
    if (!(await storage.isOnline())) return true;
    if (!storage.refresh_token()) return false;
    try {
      await this.keepTokens(
        await this.grant({
          grant_type: 'refresh_token',
          client_id: config.clientId,
          refresh_token: storage.refresh_token(),
          v: config.version,
          device_id: storage.deviceId(),
          device_info: storage.deviceInfo(),
          private_key: storage.private_key(),
        }),
      );
      return true;
    } catch (error) {
      this.events.publish('internal_logout');
      throw error;
    }
  }

  async isAuthenticated(): Promise<boolean> {
    try {
      await this.storage.loadCache();
      if (!(await this.storage.isOnline()) || isValid(this.storage.token())) return true;
      await this.refresh_token();
      return isValid(this.storage.token());
    } catch {
      return false;
    }
  }

  logout(): Promise<void> {
    return this.storage.clear();
  }

  createAccount(
    username: string,
    password: string,
    confirmPassword: string,
    external: boolean,
  ): Promise<unknown> {
    const data = { username, password, confirmPassword, external };
    return send({ method: 'POST', url: `${this.config.hostName}api/Account/Register`, data });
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
      const url = `${this.config.hostName}api/Account/${action}`;
      const { data } = await send({ url, params: { userName: encodeURIComponent(username) } });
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
    if (error.includes('no_user_allows_from_this_ip')) return this.handleMFAError(error, failure);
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
    await this.sendConfirmation(username).finally(done);
    return 'ok';
  }

  /** The account accepts no sign-in from here yet: by a code, or after someone has allowed it on a known device. */
  private async handleMFAError(error: string, failure: unknown): Promise<string> {
    const selfPush = error.includes('_code_selfpush');
    if (selfPush && nativePlatform()) return ''; // the notification arrives on this very phone
    if (!selfPush && !error.includes('_code_push') && error.includes('_code')) {
      const code = await this.modal.open<string>(await modals.OtpComponent!(), { sms: true }, '', true);
      return code ? `SMS;${code}` : '';
    }
    const answer = await this.alert.show({
      message: messageOf(failure),
      cssClass: 'ip-error',
      buttons: [
        { id: 'logout', text: 'OK' },
        ...(selfPush || error.includes('_adm') ? [{ id: 'SMS', text: 'SMS' }] : []),
      ],
    });
    return answer?.button ?? 'logout';
  }

  private async keepTokens({ access_token, refresh_token }: Grant): Promise<Claims> {
    await Promise.all([this.storage.token.set(access_token), this.storage.refresh_token.set(refresh_token)]);
    return jwtDecode<Claims>(access_token);
  }

  private async grant(form: Form): Promise<Grant> {
    const fields = Object.entries(form).filter(([, value]) => value !== undefined && value !== '');
    const { data } = await send<Grant>({
      method: 'POST',
      url: `${this.config.hostName}token`,
      headers: { 'Content-Type': 'application/x-www-form-urlencoded;charset=utf-8' },
      data: fields.map((pair) => pair.map((text) => encodeURIComponent(text!)).join('=')).join('&'),
      timeout: 60_000,
    });
    return data;
  }
}

function isValid(token: string): boolean {
  if (!token) return false;
  const { exp } = jwtDecode<Claims>(token);
  return exp === undefined || exp * 1000 > Date.now();
}

/** One profile for each claim "Client_" and its key, in the order of the claims. */
export function profilesOf(claims: Claims): Authentication[] {
  const whole = claims['AUTHENTICATION_APP'];
  if (typeof whole === 'string')
    return (JSON.parse(whole) as Record<string, unknown>[]).map(convertAuthentication);
  return Object.keys(claims)
    .filter((name) => name.startsWith('Client_'))
    .map((name) => name.slice('Client_'.length))
    .map((key) =>
      convertAuthentication({
        privateKey: key,
        personId: claims[`PersonneId_${key}`],
        personType: claims[`PersonneTypeId_${key}`],
        clientId: claims[`Client_${key}`],
        roles: claims[`PersonneRoles_${key}`],
        locked: claims[`Locked_${key}`],
      }),
    );
}
