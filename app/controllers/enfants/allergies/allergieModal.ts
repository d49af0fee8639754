import { Component, inject } from '@angular/core';
import { Grid } from '#kit/grid/grid';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import type { AllergieEnfant } from './figures.ts';

interface Params {
  readonly title: string;
  readonly data: readonly AllergieEnfant[];
  /** What stands beside each child. */
  readonly type: 'Groupe' | 'Allergie';
}

/** The children with an allergy, or those of a group with theirs. */
@Component({
  selector: 'app-allergie-modal',
  template: `
    <app-modal [title]="modal.params.title">
      <app-grid [label]="modal.params.title" [rows]="modal.params.data" [options]="grille" />
    </app-modal>
  `,
  imports: [Grid, ModalFrame],
})
export class AllergieModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  protected readonly grille = inject(Datacontext).getGridOptions<AllergieEnfant>({
    hideToolbar: true,
    sort: { field: this.modal.params.type === 'Allergie' ? 'allergie.description' : 'personne.nomcomplet' },
    columns: [
      { field: 'personne.nomcomplet', title: 'Enfant', wraps: true },
      this.modal.params.type === 'Allergie'
        ? { field: 'allergie.description', title: 'Allergie' }
        : { field: 'personne.milieu_familial.nom', title: 'Groupe' },
      // Where the EpiPen lies must be read to its end.
      { field: 'note', title: 'Note', wraps: true },
    ],
  });
}
