import { Component, inject } from '@angular/core';
import { Fiche } from '../../../layout/fiche/fiche.ts';
import { DossierEmploye } from './dossier.ts';

/** An employee's file. */
@Component({
  selector: 'app-employe',
  template: `
    @if (dossier.employe(); as employe) {
      <app-fiche
        [editablePhoto]="dossier.droits().isWhole"
        [keepsColour]="!dossier.droits().isWhole"
        [personne]="employe"
        [tiroir]="dossier.tiroir"
        [sections]="dossier.sections()"
        (photoTaken)="dossier.save()"
      />
    } @else if (!dossier.activation.loading()) {
      <p class="notice">Le dossier n'a pas pu être chargé.</p>
    }
  `,
  providers: [DossierEmploye],
  imports: [Fiche],
})
export class Employe {
  protected readonly dossier = inject(DossierEmploye);
}
