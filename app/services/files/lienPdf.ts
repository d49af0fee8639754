import { Component, computed, inject, input } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { Datacontext } from '../datacontext.ts';
import { orTell } from '../failure.ts';
import { Security } from '../security.ts';

/** `<app-lien-pdf [document]="rapport.document_id" />`: opens a stored PDF, in the phone app through the shell. */
@Component({
  selector: 'app-lien-pdf',
  template: `
    @if (inPhoneApp) {
      <button matIconButton type="button" (click)="open()">
        <app-icon name="fa-file-pdf" label="Ouvrir le PDF" />
      </button>
    } @else {
      <a matIconButton target="_blank" rel="noopener" download [href]="address()">
        <app-icon name="fa-file-pdf" label="Ouvrir le PDF" />
      </a>
    }
  `,
  styles: `
    :host {
      display: flex;
    }
    app-icon {
      color: var(--app-danger);
    }
  `,
  imports: [Icon, MatIconButton],
})
export class LienPdf {
  readonly document = input.required<string>();
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  protected readonly inPhoneApp = inject(Common).isMobile();
  private readonly security = inject(Security);
  protected readonly address = computed(() =>
    config.getDocument(this.document(), this.security.getModule() ?? ''),
  );

  protected async open(): Promise<void> {
    const done = this.datacontext.documents.openPdf(this.document());
    await orTell(this.confirmDialog, "Le PDF n'a pas pu être téléchargé", done);
  }
}
