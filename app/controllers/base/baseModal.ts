import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';

/** The skeleton of a dialog: its parameters, its content and its buttons. */
@Component({
  selector: 'app-base-modal',
  template: `
    <app-modal [title]="modal.params.title">
      <p>Numéro : {{ modal.params.id }}</p>
      <button modalActions matButton="outlined" type="button" (click)="modal.close()">Fermer</button>
    </app-modal>
  `,
  imports: [MatButton, ModalFrame],
})
export class BaseModal {
  readonly modal = inject<Modal<{ readonly title: string; readonly id: number }, void>>(Modal);
}
