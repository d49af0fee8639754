import { Component, inject, signal } from '@angular/core';
import type { Entity } from '../../../domain/entities/index.ts';
import { Grid } from '../../../kit/grid/grid.ts';
import { Navigation } from '../../common/navigation.ts';
import { activate } from '../../layout/activate.ts';
import { Datacontext } from '../../services/datacontext.ts';
import type { FilterGroup } from '../../services/filters/groups.ts';
import { PageHeaderFilter } from '../../services/filters/pageHeaderFilter.ts';
import { PageHeaderFilterHelper } from '../../services/filters/pageHeaderFilterHelper.ts';
import { PersonFilter } from '../../services/filters/personFilter.ts';
import { Security } from '../../services/security.ts';

/** The active children. */
@Component({
  selector: 'app-enfants',
  templateUrl: './enfants.html',
  styleUrl: './enfants.scss',
  imports: [Grid, PageHeaderFilter],
})
export class Enfants {
  private readonly datacontext = inject(Datacontext);
  private readonly helper = inject(PageHeaderFilterHelper);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);

  private readonly groupes = signal<readonly FilterGroup[]>([]);
  protected readonly filtre = new PersonFilter({
    groups: this.groupes,
    items: () => this.datacontext.personne.getAllEnfantSync(),
    isPartOfGroup: ({ mf_id }, groupe) => mf_id === groupe,
  });
  protected readonly grille = this.datacontext.getGridOptions<Entity<'personne'>>({
    avatar: true,
    columns: [
      { field: 'nom', title: 'Nom' },
      { field: 'prenom', title: 'Prénom' },
      { field: 'date_naissance', title: 'Date de naissance' },
    ],
  });

  constructor() {
    activate({
      title: 'Enfants',
      search: true,
      load: async () => {
        const [{ GroupsPlusAll }] = await Promise.all([
          this.helper.loadGroups(this.security.getInstallationId()),
          this.datacontext.personne.getAll(),
        ]);
        this.groupes.set(GroupsPlusAll);
      },
    });
  }

  protected open({ id }: Entity<'personne'>): void {
    this.navigation.go(`/enfant/${id}`);
  }
}
