import { Component, inject } from '@angular/core';
import { Grid } from '../../../kit/grid/grid.ts';
import { Navigation } from '../../common/navigation.ts';
import { activate } from '../../layout/activate.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { ChildrenFilter } from '../../services/filters/childrenFilter.ts';
import { PageHeaderFilterNew } from '../../services/filters/pageHeaderFilterNew.ts';
import type { ListedChild } from '../../services/filters/pageHeaderFilterHelperNew.ts';
import { Security } from '../../services/security.ts';

/** The children of the installation. */
@Component({
  selector: 'app-enfants',
  templateUrl: './enfants.html',
  styleUrl: './enfants.scss',
  imports: [Grid, PageHeaderFilterNew],
})
export class Enfants {
  private readonly navigation = inject(Navigation);

  /** Parents see their own children, and have nothing to filter. */
  protected readonly isParent = inject(Security).getPersonneType() === 1;
  protected readonly filtre = new ChildrenFilter();
  protected readonly grille = inject(Datacontext).getGridOptions<ListedChild>({
    avatar: true,
    sort: { field: 'nomcomplet' },
    columns: [
      { field: 'nomcomplet', title: 'Nom' },
      {
        field: 'dateNaissance',
        title: 'Date de naissance',
        value: ({ dateNaissance }) => dateNaissance?.slice(0, 10),
      },
    ],
  });

  constructor() {
    activate({ title: 'Liste des enfants', load: () => this.filtre.load() });
  }

  protected open(id: string): void {
    this.navigation.go(`/enfant/${id}`);
  }
}
