import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { AlertService } from './alert.ts';
import { AuthService } from './auth.ts';
import type { Authentication } from './authentication.ts';
import { EntityManagerProviders } from './entityManagerProviders.ts';
import { EventBus } from './eventBus.ts';
import { ModalService } from './modal.ts';
import { modals } from './modals.ts';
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
  private readonly providers = inject(EntityManagerProviders);
  private readonly router = inject(Router);
  private readonly storage = inject(StorageService);

  async run(): Promise<void> {
    if (!(await this.providers.prepare())) return;
    const profiles = this.storage.authentications();
    if (!profiles.length) {
      await this.alert.messageConst('NO_PROFILE');
      this.events.publish('internal_logout');
    } else if ((profiles.length === 1 && !profiles[0].locked) || (await this.choose())) {
      await this.router.navigateByUrl(defaultUrl);
    }
  }

  /** False when the chooser was closed without a choice: the user is then signed out. */
  async choose(): Promise<boolean> {
    const chooser = await modals.SelectProfileModalComponent!();
    const chosen = await this.modal.open<Authentication>(chooser);
    if (chosen) await this.auth.apply(chosen);
    else this.events.publish('internal_logout');
    return !!chosen;
  }
}
