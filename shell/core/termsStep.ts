/*
 * Opens a popup for each of the terms still to be accepted, one after another, and then resolves
 * to true. A flag in the session's storage makes later calls return at once, without asking for
 * the terms again.
 */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { GlobalService } from './global.ts';
import { ModalService } from './modal.ts';
import { modals } from './modals.ts';
import { StorageService } from './storage.ts';

/** Before the menus, once for each session: the user reads the terms that she has not accepted yet. */
@Injectable({ providedIn: 'root' })
export class TermsStep {
  private readonly global = inject(GlobalService);
  private readonly modal = inject(ModalService);
  private readonly storage = inject(StorageService);
  private readonly translate = inject(TranslateService);

  async check(): Promise<true> {
    if (this.storage.hasShownTermsConditions()) return true;
    const language = this.translate.getCurrentLang() ?? 'fr-CA';
    for (const { title, url } of await this.global.termsConditionsToAccept(language.toUpperCase()))
      await this.modal.openFrom(modals.TermsConditionsPopupComponent, { title, url });
    // Reached only when no popup has failed. Memory changes before the device store is written, so
    // the next check already sees the flag.
    void this.storage.hasShownTermsConditions.set('true');
    return true;
  }
}
