/*
 * Shows a deleted e-mail read-only and offers two ways out of the trash. The constructor reads the
 * e-mail by its key; until it is there, the template shows dots and offers neither action.
 * `recover` and `remove` both run through `work`, wait for the service and only then close the
 * dialog.
 */
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Editor } from '#kit/editor/editor';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { EMAIL_STATUS_DRAFT, type EmailDetails, EmailService } from '../../../services/emailService.ts';
import { Attachments } from '../../../services/files/attachments.ts';

/** An e-mail of the trash: back to the drafts with it, or gone for good. */
@Component({
  selector: 'app-email-deleted-modal',
  template: `
    <app-modal [title]="email()?.subject || 'Courriel'" [canDelete]="!!email()" (deleted)="work(remove)">
      @if (email(); as email) {
        <app-field kind="text" label="De" placeholder="De" readonly [value]="email.from" />
        <div role="group" aria-labelledby="a">
          <span class="label" id="a">À</span>
          <ul role="list">
            @for (one of email.destinataires; track one.id) {
              <li>{{ one.name || one.email }}</li>
            } @empty {
              <li>Aucun destinataire</li>
            }
          </ul>
        </div>
        @if (email.files.length) {
          <div role="group" aria-labelledby="fichiers">
            <span class="label" id="fichiers">Fichiers joints</span>
            <app-attachments readonly [files]="email.files" [service]="emailService" />
          </div>
        }
        <app-editor label="Message" readonly [tools]="[]" [value]="email.message" />
      } @else {
        <app-dots />
      }
      <button
        modalActions
        matButton="filled"
        type="button"
        [disabled]="!email() || work.busy()"
        (click)="work(recover)"
      >
        <app-icon name="fa-rotate-left" />
        Récupérer
      </button>
    </app-modal>
  `,
  styles: `
    .label {
      display: block;
      margin: 12px 0 4px;
      font: var(--mat-sys-label-medium);
    }
    ul {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      padding: 6px 12px;
      border-radius: 16px;
      background: var(--mat-sys-surface-container);
    }
    app-editor {
      margin-top: 12px;
    }
  `,
  imports: [Attachments, Dots, Editor, Field, Icon, MatButton, ModalFrame],
})
export class EmailDeletedModal {
  /**
   * Takes only the key of the e-mail and closes without a result, so a list behind it is not told
   * here which action was taken.
   */
  readonly modal = inject<Modal<{ readonly emailId: number }, void>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  /**
   * Open to the template, which also hands it to the attachments as their service.
   */
  protected readonly emailService = inject(EmailService);

  /**
   * Null until the e-mail is read. Both actions are offered only after that, which is why they may
   * use `!`.
   */
  protected readonly email = signal<EmailDetails | null>(null);
  /**
   * While it is busy, "Récupérer" is disabled, so a second click does not send the request again.
   */
  protected readonly work = working();

  /**
   * The reading goes through `work` as well, so it counts as busy like the two actions.
   */
  constructor() {
    void this.work(async () => {
      this.email.set(await this.emailService.getEmailDetails(this.modal.params.emailId));
    });
  }

  /**
   * Only the status changes: the e-mail keeps its key and becomes a draft again. If the request
   * fails, the line that closes is not reached and the dialog stays open.
   */
  protected readonly recover = async (): Promise<void> => {
    await this.emailService.changeStatut(this.email()!.id, EMAIL_STATUS_DRAFT);
    this.modal.close();
  };

  /**
   * This calls `deleteEmail` rather than changing the status, so it asks first. A refusal leaves
   * both the dialog and the e-mail as they were.
   */
  protected readonly remove = async (): Promise<void> => {
    const message = 'Voulez-vous supprimer définitivement ce courriel ?';
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    await this.emailService.deleteEmail(this.email()!.id);
    // Closed after the answer, so a failed deletion does not look like a finished one.
    this.modal.close();
  };
}
