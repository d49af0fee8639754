import { DatePipe, NgTemplateOutlet } from '@angular/common';
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import type { GridColumn } from '#kit/grid/column';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { working } from '../../../common/working.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';

interface Ligne {
  readonly tableau: Entity<'tableau'>;
  readonly running: boolean;
  readonly lastScan: Date | null;
  readonly assigned: boolean;
  readonly ip: string | null;
}

const porte = 2;
const title = 'Tableaux de présence';

/** The badge boards on the client's walls: how they are doing, where they hang, and who is told when one falls silent. */
@Component({
  selector: 'app-tableau',
  templateUrl: './tableau.html',
  styleUrl: './tableau.scss',
  imports: [DatePipe, Grid, GridCell, Icon, MatButton, NgTemplateOutlet, Tools],
})
export class Tableau {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  protected readonly isTolvanex = inject(Security).isTolvanex();

  /** A subscription is on its way. */
  protected readonly work = working();
  protected readonly tableaux = live((): Ligne[] => {
    const { tableau } = this.datacontext;
    return tableau
      .getAllLocalSync({ order: 'installation.nom' })
      .filter(({ type }) => type !== porte)
      .map((row) => ({ tableau: row, ...tableau.etat(row), ip: adresseOf(row, this.isTolvanex) }));
  });
  protected readonly grille = this.datacontext.getGridOptions<Ligne>({
    columns: columnsFor(this.isTolvanex),
    empty: 'Aucun tableau. Ceux qui sont branchés à votre service de garde apparaissent ici.',
    key: 'tableau.id',
    hideSearch: true,
    pdfFileName: title,
    excelFileName: title,
  });

  protected readonly activation;

  constructor() {
    const navigation = inject(Navigation);
    this.activation = activate({
      title,
      autosave: true,
      editMode: true,
      load: () => this.datacontext.tableau.getAll({ forceRemote: true }),
      back: () => navigation.go('/settingsMenu'),
    });
  }

  /** Tells the user when the board falls silent, or no longer. */
  protected async subscribe({ tableau, assigned }: Ligne): Promise<void> {
    await this.work(() =>
      assigned
        ? this.datacontext.tableau.unassignUser(tableau)
        : this.datacontext.tableau.assignUser(tableau),
    );
  }

  protected async edit({ tableau }: Ligne): Promise<void> {
    if (tableau.tableau_temporary_association.length > 1) {
      const message =
        "Des puces provenant d'un autre client Tolvanex ont été détectées sur ce tableau.\n\nSi vous avez plusieurs clients Tolvanex, assurez-vous de mettre seulement des puces provenant d'un seul client.";
      await this.confirmDialog.show({ title: 'Attention', message, okLabel: 'OK' });
    }
    const { TableauModal } = await import('./tableauModal.ts');
    await this.common.showUibModal(TableauModal, { tableau }, { popover: true });
  }

  protected async cantFindBoard(): Promise<void> {
    const { RechercheTableau } = await import('./rechercheTableau.ts');
    await this.common.showUibModal(RechercheTableau, undefined, { box: true });
  }
}

/** The local address of a board's computer; where it reports from is for the maker's staff. */
const adresseOf = ({ ip, bc_remote_access }: Entity<'tableau'>, isTolvanex: boolean): string | null =>
  ((bc_remote_access?.version ?? 0) > 0 && bc_remote_access?.ip_locale) || (isTolvanex ? ip : null);

/** On narrow windows everything about a board stands in one cell. */
function columnsFor(isTolvanex: boolean): GridColumn<Ligne>[] {
  const wide = '(min-width: 700px)';
  const widest = '(min-width: 880px)';
  const blocks = { exportable: false, filterable: false, sortable: false };
  const ordinateur = { field: 'tableau.bc_remote_access.id_serveur', title: "Installé sur l'ordinateur" };
  return [
    { ...blocks, field: 'tableau', title: 'Tableau', media: '(max-width: 699px)' },
    { ...blocks, field: 'running', title: 'Statut', width: 150, media: wide },
    { field: 'tableau.installation.nom', title: 'Installation', media: wide },
    { field: 'tableau.description', title: 'Emplacement', media: wide },
    { ...ordinateur, media: isTolvanex ? widest : wide },
    { field: 'ip', title: 'Adresse IP', media: widest, hidden: !isTolvanex },
    {
      ...blocks,
      field: 'ordinateur',
      title: 'Tableau',
      media: `${wide} and (max-width: 879px)`,
      hidden: !isTolvanex,
    },
    { ...blocks, field: 'assigned', title: 'Alerte', width: 200, media: wide },
  ];
}
