import { Component, computed, inject, signal } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { Avatar } from '#kit/avatar/avatar';
import { SearchBox } from '#kit/fields/searchBox';
import { matches } from '#kit/text/fold';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { faceOf } from '../../../services/grids.ts';

interface Params {
  readonly employes: readonly Entity<'personne'>[];
  readonly showCadreCouleur: boolean;
}

/** Gives the id of the employee whose schedule is wanted. */
@Component({
  selector: 'app-employe-dialog',
  template: `
    <app-modal title="Recherche">
      <app-search-box focused label="Rechercher" delay="500" [(value)]="recherche" />
      <ul class="choices">
        @for (employe of employes(); track employe.id) {
          <li>
            <button type="button" (click)="modal.close(employe.id!)">
              <app-avatar [face]="faceOf(employe, modal.params.showCadreCouleur)" />
              {{ employe.nomcomplet }}
            </button>
          </li>
        } @empty {
          <li>Aucun employé</li>
        }
      </ul>
    </app-modal>
  `,
  imports: [Avatar, ModalFrame, SearchBox],
})
export class EmployeDialog {
  readonly modal = inject<Modal<Params, string>>(Modal);
  protected readonly recherche = signal('');
  protected readonly employes = computed(() =>
    this.modal.params.employes.filter(({ nomcomplet }) => matches(nomcomplet, this.recherche())),
  );
  protected readonly faceOf = faceOf;
}
