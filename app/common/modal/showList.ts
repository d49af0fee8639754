import { Component, inject } from '@angular/core';
import { ModalFrame } from './frame.ts';
import { Modal } from './modal.ts';

@Component({
  selector: 'app-show-list',
  template: `
    <app-modal [title]="modal.params.title">
      <ul class="texts">
        @for (text of modal.params.texts; track $index) {
          <li>{{ text }}</li>
        } @empty {
          <li>Rien à afficher pour le moment.</li>
        }
      </ul>
    </app-modal>
  `,
  imports: [ModalFrame],
})
export class ShowList {
  readonly modal = inject<Modal<{ title: string; texts: readonly string[] }, void>>(Modal);
}
