import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConfig } from '../../core/config.ts';
import { ModalService } from '../../core/modal.ts';

/** The links to the privacy policy and to the terms of use, with the word between them. */
@Component({
  selector: 'app-policies',
  imports: [TranslatePipe],
  template: `
    <button type="button" [id]="ids()[0]" (click)="open('privacy')">
      {{ 'PRIVACY_POLICY_LONG' | translate }}</button>&ngsp;{{ '_AND_' | translate }}&ngsp;<button
      type="button"
      [id]="ids()[1]"
      (click)="open('terms')"
    >
      {{ 'TERMS_OF_USE_LONG' | translate }}
    </button>
  `,
  styles: `
    button {
      display: inline;
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-decoration: underline;
      text-transform: lowercase;
      cursor: pointer;
    }
  `,
})
export class Policies {
  readonly ids = input.required<readonly [privacy: string, terms: string]>();
  private readonly modals = inject(ModalService);
  private readonly links = inject(AppConfig).environment.links;

  protected async open(page: 'privacy' | 'terms'): Promise<void> {
    const { TermsConditionsPopupComponent } = await import('./termsPopup.ts');
    await this.modals.open(TermsConditionsPopupComponent, { url: this.links[page] });
  }
}
