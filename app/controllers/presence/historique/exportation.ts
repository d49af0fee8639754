import { Injectable, inject } from '@angular/core';
import { SelectMultipleItems } from '../../../common/modal/selectMultipleItems.ts';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { SynchroService } from '../../../services/synchroService.ts';
import { today } from '#kit/timing/house';

interface Periode {
  readonly selectedStart: Date;
  readonly selectedEnd: Date;
}

const toutes =
  'Toutes les présences et absences de la semaine seront exportées pour les enfants ou pour les installations sélectionnés.';
const terminees =
  " Seules les journées terminées avant aujourd'hui seront exportées. Vous pourrez exporter la journée d'aujourd'hui et les journées suivantes quand la semaine sera terminée.";

/** Hands a week of attendance to the accounting software: of some children, or of whole installations. */
@Injectable()
export class Exportation {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly security = inject(Security);
  private readonly synchroService = inject(SynchroService);

  /** True once the export was asked for. `selection`: the ticked children. */
  async transfertAll(periode: Periode, selection: readonly string[]): Promise<boolean> {
    const answer = await this.confirmDialog.show({
      title: 'Exportation',
      message: toutes + (periode.selectedEnd >= today() ? terminees : ''),
      okLabel: 'Enfant',
      otherLabel: 'Installation',
      cancelLabel: 'Annuler',
    });
    if (answer === 'cancel') return false;
    if (answer === 'other') {
      const installations = await this.chooseInstallations();
      return !!installations && this.open(periode, installations, []);
    }
    if (!selection.length) {
      const message = "Vous devez sélectionner au moins un enfant pour effectuer l'exportation.";
      await this.confirmDialog.show({ message, okLabel: 'OK' });
      return false;
    }
    return this.open(periode, [this.security.getInstallationId()!], selection);
  }

  private async open(
    periode: Periode,
    installations: readonly number[],
    selection: readonly string[],
  ): Promise<true> {
    await this.synchroService.open({ type: 'TransfertPresence', installations, selection, ...periode });
    return true;
  }

  private async chooseInstallations(): Promise<number[] | undefined> {
    const current = this.security.getInstallationId();
    const items = this.datacontext.installation
      .getAllLocalSync()
      .map(({ id, nom }) => ({ id: id!, description: nom ?? '', selected: id === current }));
    const chosen = await this.common.showUibModal(SelectMultipleItems<(typeof items)[number]>, {
      title: 'Exportation',
      gridName: 'Installations',
      items,
      action: 'Exporter',
      missing: 'Au moins une installation doit être sélectionnée.',
    });
    return chosen?.map(({ id }) => id);
  }
}
