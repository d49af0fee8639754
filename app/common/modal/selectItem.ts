import { Component, inject } from '@angular/core';
import type { Described } from '../choices.ts';
import { ModalFrame } from './frame.ts';
import { Modal } from './modal.ts';

@Component({
  selector: 'app-select-item',
  template: `
    <app-modal [title]="modal.params.title">
      <ul class="choices">
        @for (item of modal.params.items; track item) {
          <li>
            <button type="button" (click)="modal.close(item)">{{ item.description }}</button>
          </li>
        } @empty {
          <li>Aucun choix pour le moment.</li>
        }
      </ul>
    </app-modal>
  `,
  imports: [ModalFrame],
})
export class SelectItem<T extends Described> {
  readonly modal = inject<Modal<{ title: string; items: readonly T[] }, T>>(Modal);
}
