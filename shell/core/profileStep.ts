import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { AlertService } from './alert.ts';
import { AuthService } from './auth.ts';
import { type Authentication, convertAuthentication } from './authentication.ts';
import { AppConfig } from './config.ts';
import { EventBus } from './eventBus.ts';
import { HttpService } from './http.ts';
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
  private readonly config = inject(AppConfig);
  private readonly events = inject(EventBus);
  private readonly http = inject(HttpService);
  private readonly modal = inject(ModalService);
  private readonly router = inject(Router);
  private readonly storage = inject(StorageService);

  async run(): Promise<void> {
    const profiles = this.storage.authentications();
    if (!profiles.length) {
      await this.alert.messageConst('NO_PROFILE');
      this.events.publish('internal_logout');
    } else if (
      profiles.length === 1 && !profiles[0].locked ? await this.complete(profiles[0]) : await this.choose()
    ) {
      await this.router.navigateByUrl(defaultUrl);
    }
  }

  /** Lets the user choose anew when the profile that she works as is locked or gone. */
  async check(): Promise<boolean> {
    const current = this.storage.getCurrentAuthentication();
    return (current && !current.locked) || this.choose();
  }

  /** False when the chooser was closed without a choice: the user is then signed out. */
  private async choose(): Promise<boolean> {
    const chooser = await modals.SelectProfileModalComponent!();
    const chosen = await this.modal.open<Authentication>(chooser);
    if (chosen) await this.auth.apply(chosen);
    else this.events.publish('internal_logout');
    return !!chosen;
  }

  /** A password grant does not tell the client type of the profile, on which the menus depend. */
  private async complete(profile: Authentication): Promise<boolean> {
    if (profile.clientType !== '0') return true;
    try {
      const url = `${this.config.hostName}api/Account/Modules`;
      const records = await this.http.get<Record<string, unknown>[]>(url);
      const known = records
        .map(convertAuthentication)
        .find(({ privateKey }) => privateKey === profile.privateKey);
      if (known) await this.auth.apply(known);
      return true;
    } catch (failure) {
      await this.alert.messageConst(messageOf(failure));
      this.events.publish('internal_logout');
      return false;
    }
  }
}
