import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { AlertService } from './alert.ts';
import { AuthService } from './auth.ts';
import { AppConfig } from './config.ts';
import { EventBus } from './eventBus.ts';
import { ModalService } from './modal.ts';
import { modals } from './modals.ts';
import { PartnerClient } from './partnerClient.ts';
import { nativePlatform } from './platform.ts';
import { refusalOf } from './refusal.ts';

/** Sign-in at the partner identity server: it gives an ID token, which our server exchanges for a session of ours. */
@Injectable({ providedIn: 'root' })
export class KeycloakService {
  private readonly alert = inject(AlertService);
  private readonly auth = inject(AuthService);
  private readonly environment = inject(AppConfig).environment;
  private readonly events = inject(EventBus);
  private readonly modal = inject(ModalService);
  private readonly partner = inject(PartnerClient);
  private readonly router = inject(Router);

  /** On a phone the partner answers through the application's own address scheme, and links to our site open here. */
  async init(): Promise<void> {
    if (!nativePlatform()) return;
    const [{ App }, { Browser }] = await Promise.all([
      import('@capacitor/app'),
      import('@capacitor/browser'),
    ]);
    await App.addListener('appUrlOpen', ({ url }) => {
      Browser.close().catch(() => undefined);
      void this.open(url);
    });
  }

  private async open(url: string): Promise<void> {
    const address = routeOf(url, this.environment);
    if (!address) return;
    await this.router.navigateByUrl(address);
    const isAnswer = address.startsWith('/loading');
    if (isAnswer || !(await this.auth.isAuthenticated())) await this.checkAlreadyLogon(url);
  }

  /** Leaves for the partner's page; the way back ends in `checkAlreadyLogon`. */
  async login(locale: string): Promise<void> {
    await this.partner.login(locale).catch((error) => this.fail(error));
  }

  /** Completes a sign-in that comes back from the partner. */
  async checkAlreadyLogon(address = location.href): Promise<boolean> {
    let done = false;
    try {
      const idToken = await this.partner.idToken(address);
      done = !!idToken && (await this.exchange(idToken));
    } catch (error) {
      await this.fail(error);
    }
    if (!done && location.pathname.endsWith('/loading')) {
      await this.router.navigateByUrl('/login', { replaceUrl: true });
    }
    return done;
  }

  /** Our server may ask for a one-time code first. */
  private async exchange(idToken: string, otpCode?: string): Promise<boolean> {
    try {
      const { username } = await this.auth.loginPartner(idToken, otpCode);
      this.events.publish('after_login', username);
      return true;
    } catch (failure) {
      const { error, error_description } = refusalOf(failure);
      if (error === 'otp_error') {
        // The partner has done its part: only the code is asked for again.
        await this.alert.messageConst('OTP_ERROR_MESSAGE');
        return this.exchange(idToken);
      }
      if (error.includes('otp_')) {
        const response = error === 'otp_reset_required' ? error_description : undefined;
        const code = await this.modal.open<string>(await modals.OtpComponent(), { response });
        if (code) return this.exchange(idToken, code);
        this.events.publish('internal_logout', 'asked');
      } else if ((await this.auth.handleLoginError('', failure)) === 'logout') {
        await this.auth.logout();
      }
      return false;
    }
  }

  private async fail(error: unknown): Promise<void> {
    console.error('loadDiscoveryDocumentAndLogin', error instanceof Error ? error.message : '');
    await this.alert.messageConst('PARTNER_LOGIN_ERROR');
  }
}

/** The page of the shell that an opened link means; nothing for the bare application. */
export function routeOf(
  url: string,
  { kcUrlScheme, deepLinkUrl }: { readonly kcUrlScheme: string; readonly deepLinkUrl: string },
): string | undefined {
  const rest = [kcUrlScheme, deepLinkUrl].reduce((text, start) => text.split(start).at(-1)!, url);
  return rest ? `/${rest}` : undefined;
}
