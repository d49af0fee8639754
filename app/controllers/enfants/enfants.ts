import { Component, inject } from '@angular/core';
import type { Entity } from '../../../domain/entities/index.ts';
import { live } from '../../../kit/entities/live.ts';
import { Grid } from '../../../kit/grid/grid.ts';
import { Navigation } from '../../common/navigation.ts';
import { activate } from '../../layout/activate.ts';
import { Datacontext } from '../../services/datacontext.ts';

/** The active children. */
@Component({
  selector: 'app-enfants',
  template: `<app-grid [rows]="enfants()" [options]="grille" label="Enfants" (picked)="open($event.row)" />`,
  imports: [Grid],
})
export class Enfants {
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);

  protected readonly enfants = live(() => this.datacontext.personne.getAllEnfantSync());
  protected readonly grille = this.datacontext.getGridOptions<Entity<'personne'>>({
    avatar: true,
    columns: [
      { field: 'nom', title: 'Nom' },
      { field: 'prenom', title: 'Prénom' },
      { field: 'date_naissance', title: 'Date de naissance' },
    ],
  });

  constructor() {
    activate({ title: 'Enfants', search: true, load: () => this.datacontext.personne.getAll() });
  }

  protected open({ id }: Entity<'personne'>): void {
    this.navigation.go(`/enfant/${id}`);
  }
}
