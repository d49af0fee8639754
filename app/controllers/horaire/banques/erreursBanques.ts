import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { minutesToHours } from '../../../common/texts.ts';
import type { SituationBanque } from '../service/ftService.ts';
import { TransactionsBanque } from './transactions.ts';

/** The banks whose balance keeps a timesheet from being submitted, each with what counts in it. */
@Component({
  selector: 'app-erreurs-banques',
  template: `
    <app-modal title="Validation des banques">
      <p>
        La ou les banque(s) suivante(s) sont en erreur. Vérifier le détail ci-bas et effectuer les ajustements
        nécessaires.
      </p>
      @for (banque of modal.params; track banque.solde.row) {
        <section class="warning-box">
          <h3>{{ banque.name }}</h3>
          <p>{{ banque.detail }}</p>
          <p>
            <b>{{ minutesToHours(floor(banque.used)) }}</b> courant,
            <b>{{ minutesToHours(floor(banque.available)) }}</b> solde
          </p>
        </section>
        <app-transactions-banque [solde]="banque.solde" />
      }
      <button modalActions matButton="outlined" type="button" (click)="modal.close()">Fermer</button>
    </app-modal>
  `,
  styles: `
    h3,
    section p {
      margin: 0;
    }
    section {
      margin-top: 16px;
    }
  `,
  imports: [MatButton, ModalFrame, TransactionsBanque],
})
export class ErreursBanques {
  readonly modal = inject<Modal<readonly SituationBanque[], void>>(Modal);
  protected readonly floor = Math.floor;
  protected readonly minutesToHours = minutesToHours;
}
