import { Component, computed, inject } from '@angular/core';
import { adresseFixe } from '#domain/rules/registration';
import { CheckField } from '#kit/fields/check';
import { Field } from '#kit/fields/field';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { sansEnvois } from '../../../common/texts.ts';
import { DossierEmploye } from './dossier.ts';

const address = 'ex: prenom.nom@exemple.com';

/** Where an employee is reached. */
@Component({
  selector: 'app-coordonnees',
  template: `
    @let e = dossier.employe()!;
    <fieldset [disabled]="!dossier.droits().isWhole">
      <app-field
        class="wide"
        kind="text"
        label="Adresse"
        placeholder="ex: 555 rue des Érables"
        [(value)]="e.adresse"
      />
      <app-field kind="text" label="Ville" placeholder="Ville" [(value)]="e.ville" />
      <app-field kind="text" label="Code postal" placeholder="ex: A1A 1A1" [(value)]="e.code_postal" />
      <app-field
        kind="email"
        label="Adresse courriel personnelle"
        [placeholder]="address"
        [readonly]="isFixe()"
        [hint]="isFixe() ? adresseFixe : ''"
        [(value)]="e.usager"
        [problemsOf]="[e, 'usager']"
      />
      <app-field
        kind="email"
        label="Adresse courriel professionnelle"
        [placeholder]="address"
        [readonly]="isFixe()"
        [hint]="isFixe() ? adresseFixe : ''"
        [(value)]="e.email_work"
      />
      <app-field
        kind="email"
        label="Adresse courriel autre"
        [placeholder]="address"
        [(value)]="e.email_other"
      />
      <app-check
        label="Notification par courriel"
        [on]="1"
        [off]="0"
        [hint]="sansEnvois"
        [value]="e.email_actif ?? 1"
        (valueChange)="e.email_actif = $event"
      />
      <app-field kind="phone" label="Tél. maison" placeholder="Tél. maison" [(value)]="e.telephone1" />
      <app-field
        kind="phone"
        label="Tél. cellulaire"
        placeholder="Tél. cellulaire"
        [(value)]="e.telephone3"
      />
      <app-field kind="phone" label="Tél. autre" placeholder="Tél. autre" [(value)]="e.telephone2" />
      <app-field kind="phone" label="Tél. autre" placeholder="Tél. autre" [(value)]="e.telephone4" />
    </fieldset>
  `,
  styles: `
    fieldset {
      display: contents;
    }
  `,
  styleUrl: './champs.scss',
  imports: [CheckField, Field, ProblemsOf],
})
export class Coordonnees {
  protected readonly dossier = inject(DossierEmploye);
  protected readonly address = address;
  protected readonly adresseFixe = adresseFixe;
  protected readonly sansEnvois = sansEnvois;
  /** She signs in with them: the administration changes them. */
  protected readonly isFixe = computed(() => !this.dossier.droits().isAdmin);
}
