import { Component, inject } from '@angular/core';
import { Fiche } from '../../../layout/fiche/fiche.ts';
import { Dossier } from './dossier.ts';

// The section that shows first comes along, and not after the child's data.
void import('./informations/informations.ts');

/** A child's file. */
@Component({
  selector: 'app-enfant',
  template: `
    @if (dossier.enfant(); as enfant) {
      <app-fiche
        [personne]="enfant"
        [note]="enfant.milieu_familial?.nom"
        [tiroir]="dossier.tiroir"
        [sections]="dossier.sections()"
        [editablePhoto]="dossier.isEditableEduc"
        (photoTaken)="dossier.save()"
      />
    } @else if (!dossier.activation.loading()) {
      <p class="notice">Le dossier n'a pas pu être chargé.</p>
    }
  `,
  providers: [Dossier],
  imports: [Fiche],
})
export class Enfant {
  protected readonly dossier = inject(Dossier);
}
