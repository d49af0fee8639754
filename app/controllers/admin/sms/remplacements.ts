import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { etat } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { de } from '#domain/rules/noms';
import { Avatar } from '#kit/avatar/avatar';
import { live } from '#kit/entities/live';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { saveAtOnce } from '../../../layout/saveAtOnce.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { faceOf } from '../../../services/grids.ts';
import { Security } from '../../../services/security.ts';
import { ConditionModal } from './conditionModal.ts';
import { conditionDe } from './conditions.ts';
import { NouveauRemplacementModal } from './nouveauRemplacementModal.ts';
import { deplacee, prochainOrdre, suivants } from './ordre.ts';

type Remplacement = Entity<'groupe_remplacement'>;

/** Whose parents are offered a place that falls free in a group, and in which order. */
@Component({
  selector: 'app-remplacements',
  templateUrl: './remplacements.html',
  styleUrl: './remplacements.scss',
  imports: [Avatar, Grid, GridCell, Icon, MatButton, MatIconButton, NgTemplateOutlet],
})
export class Remplacements {
  protected readonly de = de;
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly change = saveAtOnce();
  private readonly isParent = inject(Security).getPersonneType() === 1;
  protected readonly isWide = media(wide);

  private readonly enfants = live(() => this.datacontext.personne.getAllEnfantSync());
  /** Groups in which somebody of the installation is. */
  private readonly groupes = live(() => {
    const { milieu_familial, personne } = this.datacontext;
    const taken = new Set(
      this.enfants()
        .filter((enfant) => personne.filtrerPersonneInstallation(enfant, this.isParent))
        .map(({ mf_id }) => mf_id),
    );
    const active = milieu_familial.base.getAllLocalSync({ predicate: { statut: etat.actif } });
    return active.filter(({ id }) => taken.has(id));
  });
  protected readonly lignes = live(() => {
    const offered = new Set(this.groupes());
    return this.datacontext.groupe_remplacement.base
      .getAllLocalSync()
      .filter(({ personne, milieu_familial }) => personne && milieu_familial && offered.has(milieu_familial));
  });
  private readonly cadres = () => {
    const options = this.datacontext.user_option.getLocal();
    return !options || options.presence_cadre_couleur === 1;
  };

  protected readonly conditionDe = conditionDe;
  protected readonly face = ({ personne }: Remplacement) => faceOf(personne, this.cadres());
  protected readonly canMove = (row: Remplacement, direction: 'up' | 'down') =>
    !!deplacee(this.lignes(), row, direction);

  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Remplacement>({
      empty: 'Aucun remplacement. « Ajouter » choisit un premier enfant à qui offrir les places libres.',
      excelFileName: 'Remplacements de groupes par SMS',
      pdfFileName: 'Remplacements de groupes par SMS',
      sort: { field: 'ordre' },
      group: 'mf_id',
      groupText: (text) => text,
      rowHeight: () => (this.isWide() ? 56 : 132),
      columns,
    }),
  );

  protected async add(): Promise<void> {
    const rows = this.lignes();
    const added = await this.common.showUibModal(NouveauRemplacementModal, {
      enfants: this.enfants(),
      groupes: this.groupes(),
      cadres: this.cadres(),
      isListed: (enfant, groupe) =>
        rows.some(({ personne_id, mf_id }) => personne_id === enfant.id && mf_id === groupe.id),
    });
    if (!added) return;
    const { enfant, groupe, type_envoi } = added;
    await this.change(() => {
      const ordre = prochainOrdre(this.lignes(), groupe.id);
      this.datacontext.groupe_remplacement.create(groupe, enfant, ordre, type_envoi);
    });
  }

  protected async edit(row: Remplacement): Promise<void> {
    const chosen = await this.common.showUibModal(ConditionModal, {
      enfant: row.personne?.nomcomplet ?? '',
      groupe: row.milieu_familial?.nom ?? '',
      type_envoi: row.type_envoi,
    });
    if (chosen !== undefined && chosen !== row.type_envoi)
      await this.change(() => {
        row.type_envoi = chosen;
      });
  }

  protected async move(row: Remplacement, direction: 'up' | 'down'): Promise<void> {
    const list = deplacee(this.lignes(), row, direction);
    // Two with one place, as a child who comes back to the house may bring about, get their own.
    await this.change(() => list?.forEach((each, i) => (each.ordre = i + 1)));
  }

  protected async remove(row: Remplacement): Promise<void> {
    const message = 'Voulez-vous vraiment supprimer ce remplacement ?';
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    await this.change(() => {
      for (const next of suivants(this.lignes(), row)) next.ordre = next.ordre! - 1;
      this.datacontext.groupe_remplacement.base.remove(row);
    });
  }
}

const groupe = {
  field: 'mf_id',
  title: 'Groupe',
  value: ({ milieu_familial, mf_id }: Remplacement) => `${milieu_familial?.nom ?? ''}\n${mf_id}`,
  // Two groups of one name stay two.
  format: (value: unknown) => String(value).split('\n')[0]!,
  hidden: 'grouped',
} as const;
const condition = {
  title: 'Condition',
  value: ({ type_envoi }: Remplacement) => conditionDe(type_envoi),
};

// It stands beside buttons, and so at the start of its cell.
const ordre = { kind: 'text', value: (row: Remplacement) => row.ordre } as const;
const alone = { filterable: false, exportable: false } as const;
const wide = '(min-width: 1025px)';
const columns = [
  { ...ordre, field: 'ordre', title: 'Ordre', width: 150, media: wide },
  { field: 'personne.nomcomplet', title: 'Nom', media: wide },
  { ...ordre, ...alone, field: 'details', title: 'Détails des remplacements', media: '(max-width: 1024px)' },
  groupe,
  { ...condition, field: 'type_envoi', width: 225, media: wide },
  { ...alone, field: 'remove', title: ' ', width: 60, sortable: false, media: wide },
];
