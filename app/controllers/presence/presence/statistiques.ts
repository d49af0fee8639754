import { Component, inject } from '@angular/core';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import type { Statistique } from './occupation.ts';

/** Which figure stands beside the counters. */
@Component({
  selector: 'app-statistiques',
  template: `
    <app-modal title="Statistiques">
      <ul class="choices">
        @for (statistique of modal.params.statistiques; track statistique.id) {
          <li>
            <button
              type="button"
              [attr.aria-current]="statistique.id === modal.params.current || null"
              (click)="modal.close(statistique)"
            >
              {{ statistique.description }} - {{ statistique.value }}
            </button>
          </li>
        }
      </ul>
    </app-modal>
  `,
  imports: [ModalFrame],
})
export class Statistiques {
  readonly modal =
    inject<Modal<{ statistiques: readonly Statistique[]; current: number }, Statistique>>(Modal);
}
