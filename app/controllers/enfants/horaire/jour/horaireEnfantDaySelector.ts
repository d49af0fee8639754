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
      <ul>
        @for (jour of modal.params; track jour.date) {
          <li>
            <button type="button" (click)="modal.close(jour)">{{ jour.desc }}</button>
          </li>
        }
      </ul>
    </app-modal>
  `,
  styles: `
    ul {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    button {
      width: 100%;
      min-height: 48px;
      text-align: center;
      border-top: 1px solid var(--app-line);
    }
  `,
  imports: [ModalFrame],
})
export class HoraireEnfantDaySelector {
  readonly modal = inject<Modal<readonly Jour<Entity<'horaire'>>[], Jour<Entity<'horaire'>>>>(Modal);
}
