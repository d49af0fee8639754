import { Component, inject } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { sanitize } from '#kit/markup/sanitize';
import { media } from '#kit/media/media';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation, match } from '../../../common/navigation.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import type { Alerte, AlerteDetail } from './alerteService.ts';

const wide = '(min-width: 600px)';
/** On a phone the row alone leads there. */
const lien = {
  field: 'lien',
  title: ' ',
  width: 52,
  media: wide,
  filterable: false,
  sortable: false,
  exportable: false,
};

/** Who and what one alert of the dashboard is about. */
@Component({
  selector: 'app-alertes-modal',
  templateUrl: './alertesModal.html',
  styles: `
    app-grid {
      width: min(760px, 100vw - 32px);
    }
    small {
      display: block;
      color: var(--app-quiet);
    }
  `,
  imports: [Grid, GridCell, Icon, MatButton, MatIconButton, ModalFrame],
})
export class AlertesModal {
  private readonly confirmDialog = inject(ConfirmDialog);
  readonly modal = inject<Modal<{ readonly alerte: Alerte }, void>>(Modal);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);
  protected readonly alerte = this.modal.params.alerte;
  /** They lead only to screens that their reader may open. */
  protected readonly details = this.alerte.detail.map((detail) => {
    const permissions = match(detail.lien ?? '')?.route.config.settings.permissions;
    return permissions && this.security.isUserInRoles(permissions) ? detail : { ...detail, lien: undefined };
  });
  protected readonly isWide = media(wide);
  protected readonly grille = inject(Datacontext).getGridOptions<AlerteDetail>({
    columns: [
      { field: 'destinataire', title: 'Nom' },
      { field: 'titre', title: 'Titre', media: wide },
      {
        field: 'echeance',
        title: 'Échéance',
        value: ({ echeance }) => echeance && new Date(echeance),
        width: 112,
      },
      {
        field: 'message',
        title: 'Message',
        width: 92,
        filterable: false,
        sortable: false,
        exportable: false,
      },
      ...(this.details.some(({ lien }) => lien) ? [lien] : []),
    ],
    hideSearch: true,
    excelFileName: this.alerte.description,
    pdfFileName: this.alerte.description,
    sort: { field: 'destinataire' },
  });

  protected open({ lien }: AlerteDetail): void {
    if (!lien) return;
    this.modal.close();
    this.navigation.go(lien);
  }

  protected show({ message }: AlerteDetail): void {
    void this.confirmDialog.show({ message: sanitize(message), title: 'Message', okLabel: 'OK' });
  }
}
