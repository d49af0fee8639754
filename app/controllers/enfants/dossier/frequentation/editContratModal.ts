import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { live } from '#kit/entities/live';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { creerSemaine, joursOuvrables } from '../../service/ententes.ts';
import { type CodeJour, type Jour, avecCode, codesJour, ecrireJours, joursOf, suivreJours } from './jours.ts';

export interface ContratParams {
  readonly enfantId: string;
  readonly isSchool: boolean;
  readonly section: 'contrat' | 'semaine' | 'frequentation';
  /** Without one, a new agreement. */
  readonly contrat?: Entity<'contrat'>;
  readonly semaine?: number;
  /** The period of the day, in school daycares. */
  readonly service?: number | null;
  readonly canDelete?: boolean;
  /** What to do without any group. */
  readonly aideListe: string;
}

const titles = { contrat: 'Période', semaine: 'Semaine', frequentation: 'Fréquentation' };
const frequences = Array.from({ length: 10 }, (_, i) => i + 1).map((value) => ({
  value,
  text: value === 1 ? 'Chaque semaine' : `Aux ${value} semaines`,
}));

/**
 * An agreement's period, the number of one of its weeks, or the days of that week. What is written here waits for the save
 * of the file; closing it takes everything back that was changed since it opened.
 */
@Component({
  selector: 'app-edit-contrat-modal',
  templateUrl: './editContratModal.html',
  styleUrl: './editContratModal.scss',
  imports: [ChoiceField, Field, MatButton, ModalFrame, ProblemsOf],
})
export class EditContratModal {
  private readonly datacontext = inject(Datacontext);
  private readonly edition = this.datacontext.edit();
  readonly modal = inject<Modal<ContratParams, void>>(Modal);
  protected readonly params = this.modal.params;
  protected readonly title = [
    titles[this.params.section],
    this.datacontext.service.base.getLocalById(this.params.service ?? 0)?.description,
  ]
    .filter(Boolean)
    .join(' : ');
  protected readonly adding = !this.params.contrat;
  protected readonly contrat =
    this.params.contrat ?? this.datacontext.contrat.createContrat(this.params.enfantId);

  protected readonly installations = live(() =>
    this.datacontext.installation.base
      .getAllLocalSync({ order: 'nom' })
      .map(({ id, nom }) => ({ value: id, text: nom ?? '' })),
  );
  /** A closed one stays where it stands, and is chosen nowhere else. */
  protected readonly groupes = live(() => {
    const { milieu_familial } = this.datacontext;
    const own = new Set([this.contrat, ...this.lignes()].map(({ mf_id }) => mf_id));
    return milieu_familial.base
      .getAllLocalSync({ order: 'nom' })
      .filter(({ id }) => own.has(id) || milieu_familial.isActive(id))
      .map(({ id, nom }) => ({ value: id, text: nom ?? '' }));
  });
  protected readonly codes = codesJour;

  /** An agreement without group or place is asked for them first. */
  protected readonly ready = signal(this.isPlaced());
  /** Its group and place have been asked for in vain. */
  private readonly isIncomplete = signal(false);
  protected readonly manque = computed(() =>
    this.isIncomplete() && !this.contrat.mf_id ? 'Ce champ est obligatoire' : null,
  );
  protected readonly frequences = frequences;
  /** Of two agreements from one day the younger one holds, on all days that both name. */
  protected readonly remplace = live(() => {
    const { date_debut, personne_id } = this.contrat;
    return (
      !!date_debut &&
      this.datacontext.contrat.base
        .getAllLocalSync({ predicate: { personne_id } })
        .some((other) => other !== this.contrat && other.date_debut?.getTime() === date_debut.getTime())
    );
  });

  protected readonly semaine = signal(this.params.semaine ?? 1);
  protected readonly semaines = this.freeWeeks();
  protected readonly jours = signal(joursOf(this.lignes(), this.contrat));

  protected setCode(day: Jour, code: CodeJour | null): void {
    this.set(day, avecCode(day, code ?? 0, this.contrat));
  }

  protected set(day: Jour, values: Partial<Jour>): void {
    this.jours.update((jours) => jours.map((jour) => (jour === day ? { ...jour, ...values } : jour)));
  }

  protected save(event: Event): void {
    event.preventDefault();
    if (!this.datacontext.validate(['contrat', 'contrat_detail'])) return;
    if (!this.ready()) return this.place();
    const { section } = this.params;
    if (this.adding) this.createSemaine();
    else if (section === 'semaine') for (const ligne of this.lignes()) ligne.semaine = this.semaine();
    else if (section === 'frequentation') this.writeJours();
    this.modal.close();
  }

  protected readonly cancel = (): void => {
    this.edition.cancel(true);
    this.modal.close();
  };

  protected deleteRow(): void {
    const { contrat } = this.datacontext;
    if (this.params.section === 'contrat') contrat.base.remove(this.contrat);
    else for (const ligne of this.lignes()) contrat.removeContratDetail(ligne);
    this.modal.close();
  }

  private isPlaced(): boolean {
    return !!this.contrat.mf_id && !!this.contrat.installation_id;
  }

  private place(): void {
    if (!this.isPlaced()) return this.isIncomplete.set(true);
    const { mf_id, installation_id } = this.contrat;
    for (const ligne of this.lignes()) Object.assign(ligne, { mf_id, installation_id });
    this.jours.set(joursOf(this.lignes(), this.contrat));
    this.ready.set(true);
  }

  private writeJours(): void {
    const { contrat } = this.datacontext;
    const { semaine = 1, service } = this.params;
    ecrireJours(this.jours(), this.lignes(), this.contrat, {
      create: (lieu) =>
        Object.assign(contrat.createContratDetail({ contrat_id: this.contrat.id, semaine, ...lieu }), {
          service_id: service ?? null,
        }),
      remove: (ligne) => contrat.removeContratDetail(ligne),
    });
    const predicate = { contrat_id: this.contrat.id };
    suivreJours(this.contrat, contrat.getAllContratDetailLocalSync({ predicate }));
  }

  private createSemaine(): void {
    for (const ligne of creerSemaine(this.datacontext, this.contrat, 1, this.params.isSchool))
      Object.assign(ligne, joursOuvrables);
  }

  /** The rows of the week that is edited; in school daycares, of one period when its days are. */
  private lignes() {
    const { isSchool, section, semaine = 1, service = null } = this.params;
    const ofWeek = { contrat_id: this.contrat.id, semaine };
    const predicate = isSchool && section === 'frequentation' ? { ...ofWeek, service_id: service } : ofWeek;
    return this.datacontext.contrat.getAllContratDetailLocalSync({ predicate });
  }

  private freeWeeks() {
    const { semaine = 1 } = this.params;
    const rows = this.datacontext.contrat.getAllContratDetailLocalSync({
      predicate: { contrat_id: this.contrat.id },
    });
    const used = new Set(rows.map((row) => row.semaine));
    return Array.from({ length: 10 }, (_, i) => i + 1)
      .filter((week) => week === semaine || (!used.has(week) && week <= (this.contrat.periodicite ?? 1)))
      .map((value) => ({ value, text: `Semaine ${value}` }));
  }
}
