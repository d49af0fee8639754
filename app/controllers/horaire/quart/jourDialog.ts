import { Component, computed, inject, linkedSignal, resource, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { plusDays } from '#domain/rules/cycle';
import { de } from '#domain/rules/noms';
import { live } from '#kit/entities/live';
import { CheckField } from '#kit/fields/check';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { timeOf, writeDate, writeNumber, writeTime } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { today } from '#kit/timing/house';
import { same } from '#kit/values/same';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { absence, listesDe, presence } from '../horaires/listes.ts';
import type { Planning } from '../horaires/planning.ts';
import { entreHeures, type Jour } from '../horaires/semaine.ts';
import { couleursDe } from '../service/couleurs.ts';
import { heureDeDuree, type Horaire, refusPause } from '../service/temps.ts';
import { Carte, type Champs, champsDe, champsDuModele, liensDe } from './carte.ts';
import { type Contexte, joursAjoutes, joursFeries, saveHoraire } from './enregistrement.ts';
import { joursOuvrables, nouvelleSerie, type Serie } from './serie.ts';

interface Params {
  readonly planning: Planning;
  /** Without one, a new shift begins that waits for somebody. */
  readonly jour?: Jour;
  /** Without one, the day is that of the shifts that wait for somebody. */
  readonly personne?: Entity<'personne'>;
}
type Textes = ReadonlyMap<Carte, string>;
/** A change that the user wants on other days too. */
export interface Lot {
  readonly carte: Carte;
  /** None when it was deleted. */
  readonly horaire: Horaire | null;
}

/** The shifts of one day, to change, free, delete, link and repeat. Gives what was saved. */
@Component({
  selector: 'app-jour-dialog',
  templateUrl: './jourDialog.html',
  styleUrl: './jourDialog.scss',
  imports: [CheckField, ChoiceField, Field, Icon, MatButton, MatIconButton, ModalFrame],
})
export class JourDialog {
  protected readonly de = de;
  readonly modal = inject<Modal<Params, { readonly lot?: Lot }>>(Modal);
  private readonly datacontext = inject(Datacontext);
  private readonly edition = this.datacontext.edit();
  private readonly planning = this.modal.params.planning;

  protected readonly jour = this.modal.params.jour;
  protected readonly personne = this.modal.params.personne;
  protected readonly listes = listesDe(this.datacontext);
  protected readonly cartes = this.open();
  /** The day had nothing: a new shift stands in it. */
  private readonly adding = !this.jour?.horairesToShow.length;
  protected readonly title = this.personne?.nomcomplet ?? 'Journées à affecter';
  protected readonly date = this.jour ? writeDate(this.jour.date) : '';
  private readonly exception = !this.jour || this.jour.horaires.length > 0;
  protected readonly vueDuJour =
    this.exception || !this.jour?.modeles.length ? this.date : "Selon l'affectation";
  protected readonly hasAffectation = this.exception && !!this.jour?.modeles.length;
  /** The shifts as the models give them, to read. */
  protected readonly affectation = signal(false);
  protected readonly work = working();

  private readonly changed = computed(() => this.cartes.filter((carte) => carte.isChanged()));
  protected readonly hasChanges = computed(() => this.changed().length > 0);
  protected readonly canRepeat = computed(
    () => this.changed().length === 1 && !this.adding && !this.changed()[0]!.serie(),
  );
  protected readonly canSave = computed(
    () =>
      !this.work.busy() &&
      !this.autresJours.isLoading() &&
      this.changed().every(
        (carte) =>
          carte.deleted() ||
          (carte.date() && !this.refusSerie(carte) && !refusPause(carte.champs()) && isAbsenceKnown(carte)),
      ),
  );

  private readonly contexte = live((): Contexte => ({
    datacontext: this.datacontext,
    periodeDu: (date) => this.planning.periodeDu(date),
    horairecode_default_id: this.planning.defauts().horairecode_id,
    quartsOf: this.planning.quartsOf(),
    isClosed: (date) => this.planning.feries().has(writeDate(date)),
  }));
  /** The first and last day of a new shift that stands on other days than those of the schedule. */
  private readonly etendue = computed(
    () => {
      const [carte] = this.cartes;
      const date = carte!.date();
      if (!this.adding || !date || this.refusSerie(carte!)) return undefined;
      const etendue = [date, carte!.serie()?.fin ?? date] as const;
      const isShown = (day: Date) => this.planning.jours().some((one) => same(one, day));
      return etendue.every(isShown) ? undefined : etendue;
    },
    { equal: (a, b) => same(a?.[0], b?.[0]) && same(a?.[1], b?.[1]) },
  );
  private readonly autresJours = resource({
    params: this.etendue,
    loader: ({ params: [first, last] }) => this.planning.loadJours(first, last),
  });

  /** Says of a new shift where its employee has others at the same hours, which stay. */
  protected readonly dejaPrises = linkedSignal<Textes | null, Textes>({
    // Once it is being saved, it stands among them.
    source: () => (this.work.busy() ? null : new Map(this.cartes.map((one) => [one, this.dejaPrise(one)]))),
    computation: (found, before) => found ?? before!.value,
  });
  private dejaPrise(carte: Carte): string {
    const { personne_id, ...quart } = carte.champs();
    const jours = personne_id ? joursAjoutes(carte, this.contexte()) : [];
    if (!jours.length) return '';
    const heuresDe = this.planning.dejaPrise();
    const id = carte.horaire?.id ?? null;
    const prises = jours.flatMap((jour) => {
      const heures = heuresDe(personne_id!, jour, quart, id);
      return heures ? [{ jour: writeDate(jour), heures }] : [];
    });
    if (!prises.length) return '';
    if (!carte.serie()) return `Cette personne est déjà à l'horaire de ${prises[0]!.heures} ce jour-là.`;
    const shown = prises.slice(0, 5).map(({ jour }) => jour);
    const more = prises.length > 5 ? ` et ${prises.length - 5} de plus` : '';
    return `Cette personne est déjà à l'horaire à ces heures : ${shown.join(', ')}${more}.`;
  }
  protected readonly joursFeries = (carte: Carte): boolean => joursFeries(carte, this.contexte()).length > 0;

  /** Who is away can't replace herself: neither side offers whom the other one names. */
  protected readonly offertes = computed(
    () =>
      new Map(
        this.cartes.map((carte) => {
          const { personne_id } = carte.champs();
          const replaced = this.datacontext.horaire.getLocalHoraireByIdSync(carte.horaire_id() ?? 0);
          const absente = carte.remplacement_de() ?? replaced?.personne_id;
          const sauf = (one: string | null | undefined) =>
            this.listes.employes.filter(({ value }) => value !== one);
          return [carte, { employes: sauf(absente), absentes: sauf(personne_id) }];
        }),
      ),
  );

  protected readonly joursOuvrables = joursOuvrables;
  protected readonly couleursDe = couleursDe;
  protected readonly timeOf = timeOf;
  protected readonly writeNumber = writeNumber;
  protected readonly writeTime = writeTime;
  protected readonly heureDeDuree = heureDeDuree;
  protected readonly entreHeures = entreHeures;
  protected readonly refusPause = refusPause;

  protected codeDe({ champs }: Carte) {
    return this.datacontext.horairecode.getLocalById(champs().horairecode_id ?? 0);
  }
  protected readonly isPresence = (carte: Carte) => this.codeDe(carte)?.type === presence;
  protected readonly isAbsence = (carte: Carte) => this.codeDe(carte)?.type === absence;
  protected nomDe(personneId: string | null): string {
    return (personneId && this.datacontext.personne.getByIdSync(personneId)?.nomcomplet) || 'Non-déterminé';
  }
  protected prenomDe(personneId: string): string {
    return this.datacontext.personne.getByIdSync(personneId)?.prenom ?? '';
  }
  protected remplaceeDe({ horaire_id }: Carte): string {
    const row = this.datacontext.horaire.getLocalHoraireByIdSync(horaire_id()!);
    return this.nomDe(row?.personne_id ?? null);
  }
  protected remplacantsDe({ horaire, removedRemplacants }: Carte): string[] {
    return (horaire ? this.datacontext.horaire.getRemplacements(horaire.id!) : []).map(({ personne_id }) =>
      this.nomDe(removedRemplacants() ? null : personne_id),
    );
  }

  protected setSerie(carte: Carte, changed: Partial<Serie> | null): void {
    carte.serie.update(
      (serie) => changed && { ...(serie ?? nouvelleSerie(carte.date() ?? today())), ...changed },
    );
  }

  protected setJour(carte: Carte, jour: keyof Serie, on: boolean): void {
    this.setSerie(carte, { [jour]: on });
  }

  /** What follows the period belongs to the next one. */
  protected refusSerie(carte: Carte): string | null {
    const [serie, date] = [carte.serie(), carte.date()];
    if (!serie || !date) return null;
    if (!serie.fin) return 'Une date de fin est requise.';
    const { date_fin_periode } = this.planning.periodeDu(date);
    return serie.fin >= plusDays(date_fin_periode!, 1)
      ? `La période se termine le ${writeDate(date_fin_periode!)}.`
      : null;
  }

  protected changeRemplacementDe(carte: Carte, personne_id: string | null): void {
    const date = carte.date()!;
    const absences = this.datacontext.horaire.getAllLocalSync({
      predicate: {
        type: 0,
        personne_id,
        installation_id: carte.champs().installation_id,
        start_time: { ge: date, lt: plusDays(date, 1) },
      },
      order: 'debut',
    });
    const known = personne_id ? absences.filter(({ horairecode }) => horairecode?.type === absence) : [];
    const libres = liensDe(known, (id) => this.datacontext.horaire.getRemplacements(id));
    // Whoever is away for some hours may be replaced at others too.
    const isAtWork =
      !!personne_id &&
      (known.length < absences.length || this.planning.quartsOf()(personne_id, date).length > 0);
    carte.changeRemplacementDe(personne_id, libres.length || !isAtWork ? known : [], libres);
  }

  /** `batch`: then offers the same change for other days. */
  protected async save(batch = false): Promise<void> {
    const [carte] = this.changed();
    for (const one of this.changed().filter((changed) => changed.isGiven())) {
      if (!(await this.planning.accepte(one.champs().personne_id!, one.date()!))) return;
    }
    const rows = await this.work(() => this.write());
    if (rows) this.modal.close(batch ? { lot: { carte: carte!, horaire: rows.get(carte!) ?? null } } : {});
  }

  /** Nothing when it is refused: the cards keep what was entered, and the next try writes it anew. */
  private async write(): Promise<Map<Carte, Horaire> | null> {
    let saved = false;
    try {
      for (const carte of this.changed()) {
        const date = carte.date()!;
        if (!carte.horaire) await this.planning.loadJours(date, carte.serie()?.fin ?? date);
        else if (carte.horaire.horairecode?.type === absence)
          await this.datacontext.horaire.loadReplacements(carte.horaire);
      }
      const rows = saveHoraire(this.cartes, this.contexte());
      saved = await this.edition.save();
      return saved ? rows : null;
    } finally {
      if (!saved) {
        this.edition.cancel(true);
        // Somebody else may have been faster: the next try begins with what stands now.
        void this.planning.refresh().catch(() => undefined);
      }
    }
  }

  private open(): readonly Carte[] {
    const { jour, personne } = this;
    const date = jour?.date ?? today();
    if (jour?.horairesToShow.length) {
      return jour.horairesToShow.map(
        (entree) =>
          new Carte(date, entree.horaire ? champsDe(entree.horaire) : champsDuModele(entree.quart!), entree),
      );
    }
    const { debut, fin, installation_id, horairecode_id } = this.planning.defauts();
    const champs: Champs = {
      personne_id: personne?.id ?? null,
      horairecode_id,
      debut,
      fin,
      installation_id,
      pause: null,
      mf_id: null,
      fonction_id: null,
      description: null,
    };
    return [new Carte(date, champs)];
  }
}

/** Whom somebody replaces is away for a reason, and on one of the absences that are offered. */
const isAbsenceKnown = (carte: Carte): boolean =>
  carte.newlink() ? !!carte.horairecode_raison_id() : !carte.isLinking() || !carte.horairesToLink().length;
