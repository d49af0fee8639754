import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Field } from '#kit/fields/field';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';

interface Notes {
  readonly note: string | null;
  readonly readonly?: boolean;
  /** Another's note, to read only. */
  readonly note2Readonly?: string | null;
  readonly note2ReadonlyTitle?: string;
}

/** The note of a timesheet row. Gives the new text when it is saved. */
@Component({
  selector: 'app-ft-edit-note-modal',
  template: `
    <app-modal title="Notes">
      <app-field
        kind="text"
        label="Notes"
        hideLabel
        [rows]="8"
        [maxlength]="1000"
        [readonly]="!!notes.readonly"
        [(value)]="note"
      />
      <p>{{ note()?.length ?? 0 }} / 1000</p>
      @if (notes.note2ReadonlyTitle; as title) {
        <app-field kind="text" readonly [label]="title" [rows]="8" [value]="notes.note2Readonly || null" />
      }
      @if (!notes.readonly) {
        <button modalActions matButton="filled" type="button" (click)="modal.close(note() ?? '')">
          Enregistrer
        </button>
      }
    </app-modal>
  `,
  styles: `
    p {
      margin: 4px 0 16px;
      text-align: end;
      color: var(--app-quiet);
    }
  `,
  imports: [Field, MatButton, ModalFrame],
})
export class FtEditNoteModal {
  readonly modal = inject<Modal<Notes, string>>(Modal);
  protected readonly notes = this.modal.params;
  protected readonly note = signal(this.notes.note);
}
