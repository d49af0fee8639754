import { Component, inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import type { Jour } from '../calendrier.ts';

/** On a phone, where a week stands in one cell: which of its days is meant. */
@Component({
  selector: 'app-horaire-enfant-day-selector',
  template: `
    <app-modal title="Sélection">
      <ul class="choices">
        @for (jour of modal.params; track jour.date) {
          <li>
            <button type="button" (click)="modal.close(jour)">{{ jour.desc }}</button>
          </li>
        }
      </ul>
    </app-modal>
  `,
  imports: [ModalFrame],
})
export class HoraireEnfantDaySelector {
  readonly modal = inject<Modal<readonly Jour<Entity<'horaire'>>[], Jour<Entity<'horaire'>>>>(Modal);
}
