import { Component, inject } from '@angular/core';
import type { Common } from '../../../common/common.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import type { SituationBanque } from '../service/ftService.ts';
import { TransactionsBanque } from './transactions.ts';

type Solde = Pick<SituationBanque['solde'], 'transactions'>;

@Component({
  selector: 'app-detail-banque',
  template: `
    <app-modal title="Détail des transactions">
      <app-transactions-banque [solde]="modal.params" />
    </app-modal>
  `,
  imports: [ModalFrame, TransactionsBanque],
})
class DetailBanque {
  readonly modal = inject<Modal<Solde, void>>(Modal);
}

export const showDetailBanque = (common: Common, solde: Solde): Promise<void> =>
  common.showUibModal(DetailBanque, solde);
