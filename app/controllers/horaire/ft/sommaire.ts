import { Component, inject } from '@angular/core';
import type { Common } from '../../../common/common.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { minutesToHours } from '../../../common/texts.ts';
import type { Feuille } from './feuille.ts';

/** What a timesheet adds up to, week by week and code by code. */
@Component({
  selector: 'app-sommaire-ft',
  template: `
    <app-modal title="Sommaire">
      <table class="heures">
        <thead>
          <tr>
            <th>Semaine</th>
            <th>Code</th>
            <th>Total</th>
          </tr>
        </thead>
        <tbody>
          @for (ligne of modal.params.summary; track $index) {
            <tr>
              <td>{{ ligne.week }}</td>
              <td>{{ ligne.code }}</td>
              <td>{{ minutesToHours(ligne.total) }}</td>
            </tr>
          } @empty {
            <tr>
              <td colspan="3">Aucune heure dans cette période</td>
            </tr>
          }
        </tbody>
      </table>
    </app-modal>
  `,
  styleUrl: '../banques/tableau.scss',
  imports: [ModalFrame],
})
class SommaireFt {
  readonly modal = inject<Modal<Pick<Feuille, 'summary'>, void>>(Modal);
  protected readonly minutesToHours = minutesToHours;
}

export const showSommaire = (common: Common, feuille: Feuille): Promise<void> =>
  common.showUibModal(SommaireFt, feuille);
