import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Field } from '#kit/fields/field';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { type GroupMember, longestNote } from '../../../services/emailService.ts';

/** What staff want to remember of a contact. The group keeps it once it is saved. */
@Component({
  selector: 'app-edit-note-modal',
  template: `
    <app-modal title="Notes">
      <p>
        <b>{{ modal.params.nom }}</b>
      </p>
      <app-field
        kind="text"
        label="Note"
        placeholder="Note"
        [rows]="4"
        [maxlength]="longest"
        [(value)]="note"
      />
      <button modalActions matButton="filled" type="button" (click)="modal.close(note() ?? '')">
        Enregistrer
      </button>
    </app-modal>
  `,
  imports: [Field, MatButton, ModalFrame],
})
export class EditNoteModal {
  readonly modal = inject<Modal<Pick<GroupMember, 'nom' | 'note'>, string>>(Modal);
  protected readonly longest = longestNote;
  protected readonly note = signal<string | null>(this.modal.params.note);
}
