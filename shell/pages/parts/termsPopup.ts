import { CdkDialogContainer, DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { DomSanitizer } from '@angular/platform-browser';
import { TranslatePipe } from '@ngx-translate/core';

/** Shows the privacy policy or the terms of use. */
@Component({
  selector: 'app-terms-conditions-popup',
  imports: [MatButton, TranslatePipe],
  template: `
    <iframe [id]="titleId" [src]="address" [title]="title | translate"></iframe>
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
  private readonly params = inject<{ url: string; title: string }>(DIALOG_DATA);
  /** One of our settings, never an address from outside. */
  protected readonly address = inject(DomSanitizer).bypassSecurityTrustResourceUrl(this.params.url);
  /** Translation key. */
  protected readonly title = this.params.title;
  protected readonly titleId = 'policy';

  constructor() {
    this.dialog.keydownEvents.subscribe(({ key }) => key === 'Escape' && this.dialog.close());
    const container = this.dialog.containerInstance;
    if (container instanceof CdkDialogContainer) container._addAriaLabelledBy(this.titleId);
  }
}
