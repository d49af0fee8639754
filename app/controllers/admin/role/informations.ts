import { Component, inject } from '@angular/core';
import { etat } from '#domain/entities/codes';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { DossierUtilisateur } from './dossier.ts';

/** Who a user is, and whether she may sign in. */
@Component({
  selector: 'app-informations-utilisateur',
  template: `
    @let p = dossier.personne()!;
    @let readonly = dossier.readonlyEmploye();
    <app-field
      kind="text"
      label="Prénom"
      [readonly]="readonly"
      [(value)]="p.prenom"
      [problemsOf]="[p, 'prenom']"
    />
    <app-field kind="text" label="Nom" [readonly]="readonly" [(value)]="p.nom" [problemsOf]="[p, 'nom']" />
    <app-choice class="wide" label="Statut" [disabled]="readonly" [choices]="statuts" [(value)]="p.statut" />
    <app-field kind="phone" label="Tél. maison" [readonly]="readonly" [(value)]="p.telephone1" />
    <app-field kind="phone" label="Tél. cellulaire" [readonly]="readonly" [(value)]="p.telephone3" />
  `,
  styleUrl: './champs.scss',
  imports: [ChoiceField, Field, ProblemsOf],
})
export class Informations {
  protected readonly dossier = inject(DossierUtilisateur);
  protected readonly statuts = [
    { value: etat.actif, text: "Actif - L'utilisateur peut se connecter" },
    { value: etat.inactif, text: "Inactif - L'utilisateur ne peut pas se connecter" },
    { value: etat.archive, text: "Archivé - L'utilisateur ne peut pas se connecter" },
  ];
}
