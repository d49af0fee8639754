import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Choices } from '../../../common/choices.ts';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { AlerteService } from '../service/alerteService.ts';
import { type AlerteReglage, notificationDesc, sendTypeDesc } from '../service/alertes.ts';
import { AlerteEditModal } from './alerteEditModal.ts';

/** The alerts that the service uses: who is told, and how. */
@Component({
  selector: 'app-alerte-parametres',
  template: `
    <app-tools [grid]="liste">
      <button matButton="filled" type="button" (click)="add()">
        <app-icon name="fa-plus" />
        Ajouter
      </button>
      <button matButton="outlined" type="button" (click)="addAll()">Ajouter les alertes par défaut</button>
    </app-tools>
    <app-grid
      #liste
      label="Alertes"
      [rows]="alertes()"
      [options]="grille"
      [loading]="activation.loading()"
      (picked)="edit($event.row)"
    />
  `,
  host: { class: 'list-page' },
  imports: [Grid, Icon, MatButton, Tools],
})
export class AlerteParametres {
  private readonly alerteService = inject(AlerteService);
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly navigation = inject(Navigation);

  protected readonly alertes = signal<readonly AlerteReglage[]>([]);
  protected readonly grille = inject(Datacontext).getGridOptions<AlerteReglage>({
    empty: 'Aucune alerte. « Ajouter les alertes par défaut » met en place les plus utiles.',
    hideSearch: true,
    key: 'rappel_id',
    excelFileName: 'Alertes',
    pdfFileName: 'Alertes',
    sort: { field: 'description' },
    columns: [
      { field: 'description', title: 'Alerte', width: 500 },
      { field: 'notification_desc', title: 'Notification', value: notificationDesc, width: 200 },
      { field: 'send_type_desc', title: "Mode d'envoi", value: sendTypeDesc },
    ],
  });
  protected readonly activation = activate({
    title: 'Alertes',
    autosave: true,
    showOfflineMode: false,
    editMode: true,
    load: () => this.load(),
    back: () => this.navigation.go('/settingsMenu'),
  });

  protected readonly add = once(async () => {
    const available = await this.alerteService.getAvailable();
    if (!available.length) {
      await this.confirmDialog.show('Toutes les alertes sont déjà utilisées.');
      return;
    }
    const chosen = await this.choices.selectItem('Alertes', available);
    if (!chosen) return;
    await this.alerteService.addDefault(chosen.id);
    await this.load();
  });

  protected readonly addAll = once(async () => {
    const message = 'Toutes les alertes par défaut seront activées. Voulez-vous poursuivre ?';
    if (!(await this.confirmDialog.agrees(message))) return;
    await this.alerteService.addDefault();
    await this.load();
  });

  protected readonly edit = once(async (alerte: AlerteReglage) => {
    const templates = await this.alerteService.getTemplates(alerte.rappel_id);
    if (await this.common.showUibModal(AlerteEditModal, { alerte, templates })) await this.load();
  });

  private async load(): Promise<void> {
    this.alertes.set(await this.alerteService.get());
  }
}
