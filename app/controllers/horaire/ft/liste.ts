import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, viewChild } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { de } from '#domain/rules/noms';
import { Avatar } from '#kit/avatar/avatar';
import { Grid } from '#kit/grid/grid';
import { GridCell, GridHeader } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { toggled } from '#kit/values/toggled';
import { faceOf } from '../../../services/grids.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Actions } from './actions.ts';
import { Edition } from './edition.ts';
import { type Dossier, Gestion } from './gestion.ts';
import { codesDe, insignesDe } from './statuts.ts';

const large = '(min-width: 600px)';

/** Everybody's timesheet of the pay period, for the manager. */
@Component({
  selector: 'app-liste-ft',
  templateUrl: './liste.html',
  styleUrl: './liste.scss',
  imports: [Avatar, Grid, GridCell, GridHeader, Icon, MatButton, MatIconButton, NgTemplateOutlet],
})
export class ListeFt {
  protected readonly de = de;
  protected readonly actions = inject(Actions);
  protected readonly edition = inject(Edition);
  protected readonly gestion = inject(Gestion);
  readonly grid = viewChild.required<Grid<Dossier>>(Grid);

  private readonly base = inject(Datacontext).getGridOptions<Dossier>({
    empty: 'Aucune feuille de temps ne correspond à ces filtres dans cette période.',
    excelFileName: 'Feuille de temps',
    selectable: 'cell',
    usualHeight: 53,
    columns: [
      { field: 'selected', title: ' ', width: 48, sortable: false, filterable: false, exportable: false },
      {
        field: 'etroit',
        title: 'Employé',
        media: '(max-width: 599.98px)',
        value: ({ personne }) => personne.nomcomplet,
        exportable: false,
      },
      { field: 'personne.nomcomplet', title: 'Employé', media: large, width: 192, wraps: true },
      { field: 'sommaireHeures', title: 'Heures', media: large },
      { field: 'horaires', title: 'Horaires', media: large, wraps: true },
      { field: 'stats.dureePuces', title: 'Présences', media: large, width: 128 },
      { field: 'statut', title: 'Statut', media: large, width: 152, wraps: true },
      {
        field: 'planif',
        title: 'Calendrier',
        media: '(min-width: 992px)',
        width: 136,
        sortable: false,
        filterable: false,
        exportable: false,
      },
      {
        field: 'planifIcone',
        title: ' ',
        media: '(min-width: 600px) and (max-width: 991.98px)',
        width: 56,
        sortable: false,
        filterable: false,
        exportable: false,
      },
    ],
  });
  /** On paper nobody sees which period is open. */
  protected readonly options = computed(() => ({
    ...this.base,
    pdfFileName: `Feuille de temps ${this.gestion.periodeDesc()}.pdf`,
  }));

  /** The marks outlive a change of the filter: the header speaks of all employees. */
  protected readonly isAll = computed(
    () =>
      this.gestion.employes().length > 0 &&
      this.gestion.employes().every(({ id }) => this.gestion.coches().has(id!)),
  );

  protected readonly insignesDe = insignesDe;

  protected faceDe({ personne }: Dossier) {
    return faceOf(personne, this.gestion.showCadreCouleur());
  }

  protected codesDe(ids: readonly number[] | undefined) {
    return codesDe(ids, this.gestion.codes());
  }

  protected toggle({ id }: Dossier): void {
    this.gestion.coches.update((ids) => toggled(ids, id));
  }

  protected toggleAll(): void {
    this.gestion.coches.set(new Set(this.isAll() ? [] : this.gestion.employes().map(({ id }) => id!)));
  }

  /** The employees whom the list shows, after its own search and filters. */
  found(): readonly Dossier[] {
    return this.grid().found();
  }

  ticked(): Dossier[] {
    return this.found().filter(({ id }) => this.gestion.coches().has(id));
  }
}
