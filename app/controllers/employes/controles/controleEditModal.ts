import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import {
  type Controle,
  type ControleKind,
  ControlesService,
  jourOf,
  longestNote,
} from './controlesService.ts';

/** The due date, status and note of one employee's certificate or check. Gives true once it is saved. */
@Component({
  selector: 'app-controle-edit-modal',
  template: `
    <app-modal [title]="controle.completeName">
      <div class="fields">
        <app-field kind="date" label="Date d'échéance" [(value)]="dueDate" />
        @if (modal.params.kind === 'empechements') {
          <app-choice label="Statut" [choices]="statuts" [(value)]="statut" />
        }
        <app-field kind="text" label="Notes" placeholder="Note" [maxlength]="longest" [(value)]="note" />
      </div>
      <button modalActions matButton="filled" type="button" [disabled]="work.busy()" (click)="save()">
        Enregistrer
      </button>
    </app-modal>
  `,
  styles: '.fields { display: grid; gap: 12px; }',
  imports: [ChoiceField, Field, MatButton, ModalFrame],
})
export class ControleEditModal {
  readonly modal = inject<Modal<{ readonly kind: ControleKind; readonly controle: Controle }, true>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(ControlesService);

  protected readonly longest = longestNote;
  protected readonly controle = this.modal.params.controle;
  protected readonly statuts = this.service
    .statutOptions()
    .map(({ id, description }) => ({ value: id, text: description }));
  protected readonly dueDate = signal(jourOf(this.controle.dueDate));
  protected readonly statut = signal(this.controle.statutId ?? 0);
  protected readonly note = signal(this.controle.note);
  protected readonly work = working();

  protected async save(): Promise<void> {
    await this.work(async () => {
      const isSaved = await this.service.update(this.modal.params.kind, this.controle, {
        dueDate: this.dueDate(),
        note: this.note() ?? '',
        statut: this.statut(),
      });
      if (isSaved) this.modal.close(true);
    });
  }
}
