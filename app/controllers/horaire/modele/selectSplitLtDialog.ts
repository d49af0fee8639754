import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';

/** A day of a long assignment was chosen: change the whole, or make single days of it. */
@Component({
  selector: 'app-select-split-lt-dialog',
  template: `
    <app-modal title="Affectation long terme">
      <p>
        Cette journée fait partie d'une affectation long terme. Elle ne peut être modifiée individuellement.
      </p>
      <p>Vous devez scinder l'affectation pour être en mesure de la modifier.</p>
      <p>
        <b>ATTENTION:</b> L'affectation long terme sera divisée en journées et ne pourra plus être traitée
        globalement.
      </p>
      <div class="choix">
        <button matButton="filled" type="button" (click)="modal.close('global')">
          Modifier l'affectation globalement
        </button>
        <button matButton="outlined" type="button" (click)="modal.close('jours')">
          Scinder l'affectation en journées
        </button>
        <button matButton="outlined" type="button" (click)="modal.close()">Annuler</button>
      </div>
    </app-modal>
  `,
  styles: `
    .choix {
      display: grid;
      gap: 8px;
    }
  `,
  imports: [MatButton, ModalFrame],
})
export class SelectSplitLtDialog {
  readonly modal = inject<Modal<null, 'global' | 'jours'>>(Modal);
}
