import { Component, inject } from '@angular/core';
import { EvenementsPersonne } from '../service/evenementsPersonne.ts';
import { DossierEmploye } from './dossier.ts';

@Component({
  selector: 'app-evenements-employe',
  template: `<app-evenements-personne [personne]="dossier.employe()!" />`,
  imports: [EvenementsPersonne],
})
export class EvenementsEmploye {
  protected readonly dossier = inject(DossierEmploye);
}
