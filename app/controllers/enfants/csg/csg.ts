import { DatePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { dossierOuvert, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { fromMonday } from '#domain/rules/cycle';
import { dayNumber } from '#domain/rules/cycle';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { CheckField } from '#kit/fields/check';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { capitalized } from '#kit/text/capitalized';
import { today } from '#kit/timing/house';
import { Logger } from '../../../common/logger.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { edit } from '../../../layout/edit.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { getStatutEntente, responsablesOf } from './responsables.ts';

/** What the provincial system gets of a child: identity, who answers for her, and her agreements. */
@Component({
  selector: 'app-csg',
  templateUrl: './csg.html',
  styleUrl: './csg.scss',
  imports: [CheckField, ChoiceField, DatePipe, Field, ProblemsOf],
})
export class Csg {
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly warn = inject(Logger).getLogFn('csg', 'warning');
  private readonly id = routeParams()['id']!;

  protected readonly sexes = [
    { value: 'M', text: 'Garçon' },
    { value: 'F', text: 'Fille' },
    { value: 'I', text: 'Indéterminé' },
  ];
  protected readonly relations = [
    { value: -106, text: 'Mère' },
    { value: -119, text: 'Mère bio' },
    { value: -107, text: 'Père' },
    { value: -108, text: 'Tuteur' },
    { value: -118, text: 'Tutrice' },
    { value: 0, text: 'Autre' },
  ];
  protected readonly periodicites = [1, 2, 3, 4].map((value) => ({
    value,
    text: value > 1 ? `${value} semaines` : '1 semaine',
  }));
  protected readonly jours = fromMonday.map((jour) => ({
    jour,
    nom: capitalized(jour),
    periode1: `periode1_${jour}` as const,
    periode2: `periode2_${jour}` as const,
  }));

  protected readonly personne = signal<Entity<'personne'> | null>(null);
  /** Who keeps files completes them here; whom they are about is for administrators, unless the file is open. */
  protected readonly isAdmin = signal(false);
  protected readonly canIdentify = computed(
    () => this.isAdmin() || !!this.personne()?.import_key?.includes(dossierOuvert),
  );
  private readonly all = signal<readonly Entity<'contrat'>[]>([]);
  private readonly liens = signal<readonly Entity<'personne_lien'>[]>([]);
  /** Those that held or were to hold on opening, and all of home daycares: one stays while its end is written. */
  private readonly shown = signal<readonly Entity<'contrat'>[]>([]);
  protected readonly contrats = computed(() =>
    this.shown().map((contrat) => ({ contrat, statut: getStatutEntente(contrat, today()) })),
  );
  protected readonly responsables = computed(() => {
    const { responsable, autreResponsable, autreParent } = responsablesOf(this.all(), this.liens(), today());
    return [
      { titre: 'Information sur le responsable', un: responsable },
      { titre: "Information sur l'autre responsable", un: autreResponsable },
      { titre: "Information sur l'autre parent", un: autreParent },
    ];
  });

  private readonly fiche = edit({
    title: 'Dossier enfant CSG',
    load: () => this.load(),
    back: () => this.navigation.go('/csgs'),
  });

  private async load(): Promise<void> {
    const { contrat, personne, personne_lien, role_personne } = this.datacontext;
    this.isAdmin.set(await role_personne.hasAdmin());
    const [found, contrats, liens] = await Promise.all([
      personne.base.getById(this.id, true),
      contrat.getAllContratByEmpl(this.id, true),
      personne_lien.getPersonneLienFromPersonne(this.id),
    ]);
    if (found?.personne_type_id !== typePersonne.enfant) {
      this.warn(`Personne introuvable: ${this.id}`);
      return this.fiche.leave('/csgs');
    }
    this.personne.set(found);
    this.all.set(contrats);
    const now = dayNumber(today());
    this.shown.set(
      contrats
        .filter(({ identifiant_rsg, date_fin }) => identifiant_rsg || !date_fin || dayNumber(date_fin) >= now)
        .reverse(),
    );
    this.liens.set(liens.filter(({ personne_id }) => personne_id === this.id));
  }

  protected semaines({ contrat_detail }: Entity<'contrat'>) {
    return contrat_detail.toSorted((a, b) => (a.semaine ?? 1) - (b.semaine ?? 1));
  }
}
