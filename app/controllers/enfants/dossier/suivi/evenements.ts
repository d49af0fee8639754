import { Component, inject } from '@angular/core';
import { EvenementsPersonne } from '../../../employes/service/evenementsPersonne.ts';
import { Dossier } from '../dossier.ts';

/** What happened with the child, and what is to be done about it. */
@Component({
  selector: 'app-evenements-enfant',
  template: '<app-evenements-personne enfants [personne]="dossier.enfant()!" />',
  imports: [EvenementsPersonne],
})
export class EvenementsEnfant {
  protected readonly dossier = inject(Dossier);
}
