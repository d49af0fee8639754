import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConfig } from '../../core/config.ts';
import { ModalService } from '../../core/modal.ts';
import { modals } from '../../core/modals.ts';

/** Shows the privacy policy or the terms of use in a dialog; `title` is a translation key. */
export function openPolicy(service: ModalService, title: string, url: string): void {
  void service.openFrom(modals.TermsConditionsPopupComponent, { url, title });
}

/** The links to the privacy policy and to the terms of use, with the word between them. */
@Component({
  selector: 'app-policies',
  imports: [TranslatePipe],
  template: `
    <button type="button" [id]="ids()[0]" (click)="openPolicy(modals, 'PRIVACY_POLICY_LONG', links.privacy)">
      {{ 'PRIVACY_POLICY_LONG' | translate }}</button>&ngsp;{{ '_AND_' | translate }}&ngsp;<button
      type="button"
      [id]="ids()[1]"
      (click)="openPolicy(modals, 'TERMS_OF_USE_LONG', links.terms)"
    >
      {{ 'TERMS_OF_USE_LONG' | translate }}
    </button>
  `,
  styles: `
    button {
      display: inline;
      padding: 0;
      text-decoration: underline;
      text-transform: lowercase;
    }
  `,
})
export class Policies {
  readonly ids = input.required<readonly [privacy: string, terms: string]>();
  protected readonly modals = inject(ModalService);
  protected readonly links = inject(AppConfig).environment.links;
  protected readonly openPolicy = openPolicy;
}
