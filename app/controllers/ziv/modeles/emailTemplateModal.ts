import { Component, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Editor } from '#kit/editor/editor';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { EmailService, type EmailTemplate } from '../../../services/emailService.ts';

/** The server puts each recipient's own values in their places. */
const placeholders = [
  { value: '{Prenom}', text: 'Prénom' },
  { value: '{Nom}', text: 'Nom' },
  { value: '{Signature}', text: 'Signature' },
];

/** Edits a copy; true: the list is to be read again. */
@Component({
  selector: 'app-email-template-modal',
  template: `
    <app-modal title="Modèle" [canDelete]="!!modal.params.id" (deleted)="work(remove)">
      <app-field
        kind="text"
        label="Description"
        placeholder="Description"
        [maxlength]="100"
        [(value)]="description"
        (keydown.enter)="waitForText($event)"
      />
      <div class="tools">
        <app-choice hideLabel label="Champ à insérer" [choices]="placeholders" [(value)]="placeholder" />
        <button
          matButton="outlined"
          type="button"
          aria-label="Insérer le champ"
          [disabled]="work.busy()"
          (click)="editor().insert(placeholder()!)"
        >
          <app-icon name="fa-plus" /> Insérer
        </button>
      </div>
      <app-editor label="Message" [(value)]="template" />
      <button modalActions matButton="filled" type="button" [disabled]="work.busy()" (click)="work(save)">
        Enregistrer
      </button>
    </app-modal>
  `,
  styles: `
    .tools {
      margin-block: 12px;
    }
    app-editor {
      --editor-height: min(470px, 50dvh);
    }
  `,
  imports: [ChoiceField, Editor, Field, Icon, MatButton, ModalFrame],
})
export class EmailTemplateModal {
  readonly modal = inject<Modal<EmailTemplate, boolean>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly emailService = inject(EmailService);
  protected readonly editor = viewChild.required(Editor);

  protected readonly placeholders = placeholders;
  protected readonly placeholder = signal<string | null>('{Nom}');
  protected readonly description = signal<string | null>(this.modal.params.description);
  protected readonly template = signal<string | null>(this.modal.params.template);
  protected readonly work = working();

  /** Enter would save a template whose text is still to be written. */
  protected waitForText(event: Event): void {
    if (!this.template()) event.preventDefault();
  }

  protected readonly save = async (): Promise<void> => {
    const { id } = this.modal.params;
    const [description, template] = [this.description()?.trim(), this.template() ?? ''];
    if (!description) return void this.confirmDialog.show('La description est obligatoire.');
    if (!id) await this.emailService.addEmailTemplate(description, template);
    else if (!(await this.emailService.updateEmailTemplate({ id, description, template }, this.modal.params)))
      return;
    this.modal.close(true);
  };

  protected readonly remove = async (): Promise<void> => {
    if (!(await this.confirmDialog.agrees('Voulez-vous vraiment supprimer ce modèle ?'))) return;
    await this.emailService.deleteEmailTemplate(this.modal.params.id);
    this.modal.close(true);
  };
}
