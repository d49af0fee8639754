import { Component, inject } from '@angular/core';
import { Fiche } from '../../../layout/fiche/fiche.ts';
import { DossierUtilisateur } from './dossier.ts';

/** A person as a user of the application. */
@Component({
  selector: 'app-role',
  template: `
    @if (dossier.personne(); as personne) {
      <app-fiche
        keepsColour
        [editablePhoto]="!dossier.readonlyEmploye()"
        [personne]="personne"
        [tiroir]="dossier.tiroir"
        [sections]="dossier.sections()"
        (photoTaken)="dossier.activation.save()"
      />
    } @else if (!dossier.activation.loading()) {
      <p class="notice">Le dossier n'a pas pu être chargé.</p>
    }
  `,
  providers: [DossierUtilisateur],
  imports: [Fiche],
})
export class Role {
  protected readonly dossier = inject(DossierUtilisateur);
}
