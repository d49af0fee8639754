import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Choices } from '../../common/choices.ts';
import { Common } from '../../common/common.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { activate } from '../../layout/activate.ts';
import { once } from '../../layout/once.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { Security } from '../../services/security.ts';
import { SynchroService } from '../../services/synchroService.ts';
import { type Chosen, DoorAccessAdvSearchModal } from './doorAccessAdvSearchModal.ts';
import { type AccessRecord, DoorService } from './service/doorService.ts';

/** Who held a badge to which door, and what the door did. */
@Component({
  selector: 'app-access-history',
  template: `
    <app-tools [grid]="liste">
      <button matButton="filled" type="button" (click)="search()">
        <app-icon name="fa-search" />
        Recherche d'accès
      </button>
      <button matButton type="button" (click)="refresh()"><app-icon name="fa-sync" /> Actualiser</button>
    </app-tools>
    <app-grid #liste label="Accès" [rows]="acces()" [options]="grille" [loading]="loading()" />
  `,
  host: { class: 'list-page' },
  imports: [Grid, Icon, MatButton, Tools],
})
export class AccessHistory {
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly security = inject(Security);
  private readonly service = inject(DoorService);
  private readonly synchroService = inject(SynchroService);

  private readonly chosen = signal<Chosen | null>(null);
  protected readonly acces = signal<readonly AccessRecord[]>([]);
  protected readonly loading = signal(false);
  protected readonly grille = inject(Datacontext).getGridOptions<AccessRecord>({
    empty: "Aucun accès. Choisissez une semaine avec « Recherche d'accès ».",
    hideSearch: true,
    excelFileName: 'Historique des accès',
    pdfFileName: 'Historique des accès',
    sort: { field: 'date', desc: true },
    columns: [
      { field: 'date', title: 'Date', kind: 'text' },
      { field: 'installationNom', title: 'Installation' },
      { field: 'doorDescription', title: 'Porte' },
      { field: 'personneNom', title: 'Nom' },
      { field: 'codePuce', title: 'Puce' },
      { field: 'action', title: 'Action' },
    ],
  });

  constructor() {
    activate({
      title: 'Historique des accès',
      autosave: true,
      addAllToInstallationList: true,
      load: () => void this.search(),
    });
  }

  protected readonly search = once(async () => {
    const installationId = this.security.getInstallationId()!;
    const chosen = await this.common.showUibModal(DoorAccessAdvSearchModal, { installationId });
    if (chosen) await this.read(chosen);
  });

  private async read(chosen: Chosen): Promise<void> {
    this.chosen.set(chosen);
    this.loading.set(true);
    try {
      this.acces.set(await this.service.getAccessHistory(chosen.period, chosen.person));
    } finally {
      this.loading.set(false);
    }
  }

  /** Brings the log of one door where it waits there, and shows what has come since. */
  protected readonly refresh = once(async () => {
    if (await this.synchroService.hasDoorCompanion()) await this.syncDoor();
    const chosen = this.chosen();
    if (chosen) await this.read(chosen);
    else await this.search();
  });

  private async syncDoor(): Promise<void> {
    const doors = await this.service.getAll();
    if (!doors.length) {
      await this.confirmDialog.show({ message: 'Aucune porte à synchroniser', okLabel: 'OK' });
      return;
    }
    const door = await this.choices.selectItem('Porte', doors);
    if (door) await this.synchroService.open({ type: 'DoorLog', id: door.id });
  }
}
