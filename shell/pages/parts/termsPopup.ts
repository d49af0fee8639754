import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { DomSanitizer } from '@angular/platform-browser';
import { TranslatePipe } from '@ngx-translate/core';

/** Shows the privacy policy or the terms of use. */
@Component({
  selector: 'app-terms-conditions-popup',
  imports: [MatButton, TranslatePipe],
  template: `
    <iframe [src]="address" [title]="'TERMS_OF_USE_LONG' | translate"></iframe>
    <footer>
      <button matButton="filled" (click)="dialog.close(false)">{{ 'CLOSE' | translate }}</button>
    </footer>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      width: min(50rem, 100vw);
      height: min(60rem, 100dvh);
      background: var(--mat-sys-surface);
      border-radius: 14px;
      box-shadow: var(--app-shadow-high);
      overflow: hidden;
    }
    iframe {
      flex: 1;
      border: 0;
    }
    footer {
      padding: 0.75rem;
      border-top: 1px solid var(--app-line);
      text-align: center;
    }
  `,
})
export class TermsConditionsPopupComponent {
  protected readonly dialog = inject(DialogRef);
  /** One of our settings, never an address from outside. */
  protected readonly address = inject(DomSanitizer).bypassSecurityTrustResourceUrl(
    inject<{ url: string }>(DIALOG_DATA).url,
  );
}
