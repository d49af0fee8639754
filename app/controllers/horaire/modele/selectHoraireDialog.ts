import { DatePipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import type { Modele } from '../horaires/semaine.ts';

interface Params {
  readonly modele: Modele;
  readonly personne: Entity<'personne'>;
}

/** Asks before a long assignment is given to an employee. Gives true when it is chosen. */
@Component({
  selector: 'app-select-horaire-dialog',
  template: `
    <app-modal [title]="modal.params.personne.nomcomplet">
      @let modele = modal.params.modele;
      <ul class="choices">
        <li>
          <button type="button" (click)="modal.close(true)">
            <b>{{ modele.horaire_base_description }}</b>
            @if (modele.date_debut_horaire || modele.date_fin_horaire) {
              <br />
              {{ (modele.date_debut_horaire | date: 'yyyy-MM-dd') ?? '...' }} -
              {{ (modele.date_fin_horaire | date: 'yyyy-MM-dd') ?? '...' }}
            }
          </button>
        </li>
      </ul>
    </app-modal>
  `,
  imports: [DatePipe, ModalFrame],
})
export class SelectHoraireDialog {
  readonly modal = inject<Modal<Params, true>>(Modal);
}
