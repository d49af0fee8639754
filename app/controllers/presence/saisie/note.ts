/*
 * Dialog with up to two notes on a person, `noteCPE` before `noteParent`, as they stood when it
 * was opened; OK closes it without a result.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import type { Etat } from '../jour/etat.ts';

/** What staff and parents wrote about a person's day. */
@Component({
  selector: 'app-note',
  template: `
    <app-modal title="Note">
      @for (note of notes; track $index) {
        <p>{{ note }}</p>
      }
      <button modalActions matButton="outlined" type="button" (click)="modal.close()">OK</button>
    </app-modal>
  `,
  styles: `
    p {
      margin: 0 0 12px;
      font: var(--mat-sys-title-large);
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
  `,
  imports: [MatButton, ModalFrame],
})
export class Note {
  readonly modal = inject<Modal<Pick<Etat, 'noteCPE' | 'noteParent'>, void>>(Modal);
  /**
   * `filter(Boolean)` drops a null or empty note, so it leaves no blank paragraph. The list is
   * built once, at construction.
   */
  protected readonly notes = [this.modal.params.noteCPE, this.modal.params.noteParent].filter(Boolean);
}
