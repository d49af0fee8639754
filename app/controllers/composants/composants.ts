import { Component, signal } from '@angular/core';
import { Grid, type GridPick } from '../../../kit/grid/grid.ts';
import type { GridOptions } from '../../../kit/grid/column.ts';
import { GridCell } from '../../../kit/grid/templates.ts';
import { enfants, type Enfant } from './exemples.ts';

/** Every widget in all its states, so that the next developer finds what exists. */
@Component({ selector: 'app-composants', templateUrl: './composants.html', imports: [Grid, GridCell] })
export class Composants {
  protected readonly enfants = enfants(5000);
  protected readonly choix = signal<readonly Enfant[]>([]);
  protected readonly ouvert = signal<GridPick<Enfant> | undefined>(undefined);
  protected readonly grille: GridOptions<Enfant> = {
    toolbar: ['excel', 'pdf', 'search'],
    selectable: 'multiple',
    sort: { field: 'personne.nomcomplet' },
    avatar: ({ personne }) => ({ initials: personne.initial, colour: personne.couleur }),
    columns: [
      { field: 'personne.nomcomplet', title: 'Nom', fixed: true, width: 240 },
      { field: 'naissance', title: 'Date naissance' },
      { field: 'groupe', title: 'Groupe', filterable: 'multiple' },
      {
        field: 'solde',
        title: 'Solde',
        format: (solde) => `${(solde as number).toFixed(2).replace('.', ',')} $`,
      },
      {
        field: 'statut',
        title: 'Statut',
        values: [
          { value: 208, text: 'Actif' },
          { value: 209, text: 'Inactif' },
          { value: 220, text: 'Archivé' },
        ],
      },
      { field: 'allergie', title: 'Allergie', media: '(min-width: 600px)' },
    ],
  };
}
