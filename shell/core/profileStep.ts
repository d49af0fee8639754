import { Injectable, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { AlertService } from './alert.ts';
import { AuthService } from './auth.ts';
import type { Authentication } from './authentication.ts';
import { preloadDialogs } from './dialogs/open.ts';
import { EventBus } from './eventBus.ts';
import { startFrame } from './frame.ts';
import { ModalService } from './modal.ts';
import { modals } from './modals.ts';
import { messageOf } from './refusal.ts';
import { StorageService } from './storage.ts';

/** Every completed sign-in opens this address. */
export const defaultUrl = '/menu/sub';

/** Between the sign-in and the menus: the user works as one profile, chosen by her when there are several. */
@Injectable({ providedIn: 'root' })
export class ProfileStep {
  private readonly alert = inject(AlertService);
  private readonly auth = inject(AuthService);
  private readonly events = inject(EventBus);
  private readonly modal = inject(ModalService);
  private readonly router = inject(Router);
  private readonly storage = inject(StorageService);

  /** The user waits; nothing is asked of her. */
  readonly busy = signal(false);

  async run(): Promise<void> {
    this.busy.set(true);
    try {
      // Who works can also be asked, without a network too.
      const canAsk = preloadDialogs().catch(() => undefined);
      if (!(await this.settle())) return;
      startFrame();
      await canAsk;
      this.auth.tellOtherTabs();
      // Nothing lies behind the sign-in: the way back leads out of the application.
      await this.router.navigateByUrl(defaultUrl, { replaceUrl: true });
    } finally {
      this.busy.set(false);
    }
  }

  /** For a session that is there already: the choice may still be open, or the profile locked or gone since. */
  async check(): Promise<boolean> {
    const { storage } = this;
    const current = storage.getCurrentAuthentication();
    const isSettled = current?.privateKey === storage.private_key() && !storage.loginPending();
    return (isSettled && !current?.locked) || this.settle();
  }

  /** False when the user ends up signed out. */
  private async settle(): Promise<boolean> {
    const profiles = this.storage.authentications();
    const [only] = profiles;
    if (!only) await this.alert.messageConst('NO_PROFILE');
    const chosen =
      profiles.length === 1 && !only.locked ? await this.complete(only) : only && (await this.choose());
    if (chosen) {
      await this.auth.apply(chosen);
      await this.storage.loginPending.set('');
    } else if (await this.storage.isSettledElsewhere()) {
      // The chooser was forgotten here: the user works in another tab.
      location.assign('/');
    } else {
      this.events.publish('internal_logout', 'asked');
    }
    return !!chosen;
  }

  private async choose(): Promise<Authentication | undefined> {
    const chooser = await modals.SelectProfileModalComponent();
    const waited = this.busy();
    this.busy.set(false);
    const chosen = await this.modal.open<Authentication>(chooser);
    this.busy.set(waited);
    return chosen;
  }

  /** A password grant does not tell the client type of the profile, on which the menus depend. */
  private async complete(profile: Authentication): Promise<Authentication | undefined> {
    if (profile.clientType !== '0') return profile;
    // Nobody has to choose: the work begins meanwhile.
    startFrame('profile');
    try {
      const profiles = await this.auth.getProfiles();
      return profiles.find(({ privateKey }) => privateKey === profile.privateKey) ?? profile;
    } catch (failure) {
      await this.alert.messageConst(messageOf(failure));
      return undefined;
    }
  }
}
