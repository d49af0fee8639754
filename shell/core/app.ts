import { Component, afterNextRender, inject } from '@angular/core';
import { Router, RouterOutlet } from '@angular/router';
import { writeStored } from '#bridge/storage';
import { AuthService } from './auth.ts';
import { closeDialogs, preloadDialogs } from './dialogs/open.ts';
import { EventBus } from './eventBus.ts';
import { dropFrame } from './frame.ts';
import { KeycloakService } from './keycloak.ts';
import { ProfileStep, defaultUrl } from './profileStep.ts';
import { PushNotificationService } from './pushNotification.ts';
import { StorageService } from './storage.ts';

/** The outer application: sign-in, session, menus and the frame of the daily work. */
@Component({
  selector: 'app-root',
  template: '<router-outlet /><div class="starting"></div>',
  imports: [RouterOutlet],
})
export class App {
  private readonly auth = inject(AuthService);
  private readonly keycloak = inject(KeycloakService);
  private readonly push = inject(PushNotificationService);
  private readonly router = inject(Router);
  private readonly storage = inject(StorageService);

  constructor() {
    const events = inject(EventBus);
    const profileStep = inject(ProfileStep);
    events.subscribe('after_login', () => void profileStep.run());
    events.subscribe('internal_logout', (how) => this.internalLogout(how));
    void this.keycloak.init();
    void this.resume();
    afterNextRender(() => setTimeout(() => void preloadDialogs(), 1000));
  }

  /** Whoever comes back from a partner's sign-in has either a session already or an answer to exchange for one. */
  private async resume(): Promise<void> {
    const isSignedIn = await this.auth.isAuthenticated();
    this.push.leaveLate();
    if (!isSignedIn) await this.keycloak.checkAlreadyLogon();
    else if (location.pathname.endsWith('/loading')) await this.router.navigateByUrl(defaultUrl);
  }

  /** Every sign-out ends here. It may be asked for several times in a row. */
  private internalLogout(how?: 'asked'): void {
    const unsaved = dropFrame();
    if (how) writeStored('sessionEnd', null);
    else if (this.storage.refresh_token()) {
      this.auth.keepUnsaved(unsaved);
      writeStored('sessionEnd', 'refused');
    }
    // Not those of the sign-in page, where a session may end late.
    if (!this.router.url.startsWith('/login')) closeDialogs();
    this.push.unRegisterPushNotif();
    void this.auth.logout();
    void this.router.navigateByUrl('/login', { replaceUrl: true });
  }
}
