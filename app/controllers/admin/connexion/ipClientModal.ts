import { Component, computed, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { media } from '#kit/media/media';
import { Common } from '../../../common/common.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { ConnexionService, type IpClient } from './connexionService.ts';
import { DeviceModal } from './deviceModal.ts';
import { Emplacement, type LigneEmplacement, ligneEmplacement } from './emplacement.ts';

interface Params {
  /** Advanced security was on when the dialog opened. */
  readonly ipClientEnforced: boolean;
  readonly email: string;
  readonly ipClients: readonly IpClient[];
}

/** The places from which somebody signed in, and the way to her devices there. */
@Component({
  selector: 'app-ip-client-modal',
  template: `
    <app-modal [title]="title()">
      <app-grid label="Emplacements" [rows]="emplacements" [options]="grille()">
        <ng-template gridCell="emplacement_description" [of]="emplacements" let-emplacement>
          <app-emplacement [ligne]="emplacement" />
        </ng-template>
        <ng-template gridCell="action" [of]="emplacements" let-emplacement>
          <button matButton="outlined" type="button" (click)="openDevices(emplacement)">Autorisations</button>
        </ng-template>
      </app-grid>
    </app-modal>
  `,
  imports: [Emplacement, Grid, GridCell, MatButton, ModalFrame],
})
export class IpClientModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly service = inject(ConnexionService);
  private readonly isSmall = media('(max-width: 600px)');
  private readonly hasSearch = media('(min-width: 500px)');

  protected readonly title = computed(() => {
    const { email } = this.modal.params;
    return this.isSmall() && email.includes('@') ? `${email.split('@')[0]}@ ...` : email;
  });
  protected readonly emplacements: readonly LigneEmplacement[] =
    this.modal.params.ipClients.map(ligneEmplacement);
  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<LigneEmplacement>({
      selectable: 'cell',
      height: '400px',
      hideSearch: !this.hasSearch(),
      excelFileName: 'Liste des emplacements',
      pdfFileName: 'Liste des emplacements',
      sort: { field: 'last_access_str', desc: true },
      rowHeight: () => 112,
      columns: [
        { field: 'emplacement_description', title: 'Emplacements' },
        { field: 'last_access_str', title: 'Dernière tentative le', hidden: true },
        ...(this.modal.params.ipClientEnforced
          ? [{ field: 'action', title: 'Action', width: 160, sortable: false, filterable: false }]
          : []),
      ],
    }),
  );

  protected openDevices({ id, emplacement_description }: LigneEmplacement): void {
    if (!this.service.cachedData.ipClientEnforced()) return;
    const { email } = this.modal.params;
    const params = { title: this.title(), email, ipClientId: id, emplacement_description };
    void this.common.showUibModal(DeviceModal, params, { forceFullscreen: true });
  }
}
