import { computed, signal } from '@angular/core';
import type { StoredOf } from '#domain/entities/index';
import { writeTime } from '#kit/fields/write';
import { same } from '#kit/values/same';
import type { Entree, QuartModele } from '../horaires/semaine.ts';
import { type Horaire } from '../service/temps.ts';
import type { Serie } from './serie.ts';

export type Champs = Pick<
  StoredOf<'horaire'>,
  | 'personne_id'
  | 'horairecode_id'
  | 'debut'
  | 'fin'
  | 'pause'
  | 'installation_id'
  | 'mf_id'
  | 'fonction_id'
  | 'description'
>;
export type Champ = keyof Champs;
/** An absence that this shift may fill, at the hours that still wait for somebody. */
type Lien = Pick<Horaire, 'id' | 'horairecode'> & Champs;

/** A shift in the day dialog: what it was and what it becomes. Nothing reaches the schedule before it is saved. */
export class Carte {
  /** None for a shift that a model gives, and for a new one. */
  readonly horaire?: Horaire;
  readonly quart?: QuartModele;
  readonly avant: Champs;
  readonly champs;
  readonly date;
  /** Makes the shift again on later days. */
  readonly serie = signal<Serie | null>(null);
  /** The absence that this shift fills. */
  readonly horaire_id;
  readonly deleted = signal(false);
  /** Who replaces her is free again. */
  readonly removedRemplacants = signal(false);
  /** The employee whom this one is about to replace: on one of her absences, or on a new one. */
  readonly remplacement_de = signal<string | null>(null);
  readonly horairesToLink = signal<readonly Lien[]>([]);
  readonly newlink = signal(false);
  readonly horairecode_raison_id = signal<number | null>(null);
  private readonly firstDate: Date;

  constructor(date: Date, avant: Champs, { horaire, quart }: Pick<Entree, 'horaire' | 'quart'> = {}) {
    this.avant = avant;
    this.champs = signal(avant);
    this.date = signal<Date | null>(date);
    this.firstDate = date;
    if (horaire) this.horaire = horaire;
    if (quart) this.quart = quart;
    this.horaire_id = signal(horaire?.horaire_id ?? null);
  }

  /** The fields that the user has changed. */
  readonly changes = computed((): readonly Champ[] =>
    (Object.keys(this.avant) as Champ[]).filter((champ) => !memeValeur(champ, this.avant, this.champs())),
  );
  /** A new shift can be saved as it is proposed. */
  readonly isChanged = computed(
    () =>
      (!this.horaire && !this.quart) ||
      this.deleted() ||
      this.removedRemplacants() ||
      !!this.remplacement_de() ||
      !!this.serie() ||
      this.changes().length > 0 ||
      this.horaire_id() !== (this.horaire?.horaire_id ?? null) ||
      !same(this.date(), this.firstDate),
  );
  /** Somebody gets this shift, or replaces somebody with it. */
  readonly isGiven = computed(
    () =>
      !this.deleted() &&
      !!this.champs().personne_id &&
      (this.champs().personne_id !== this.avant.personne_id ||
        !!this.remplacement_de() ||
        this.horaire_id() !== (this.horaire?.horaire_id ?? null)),
  );
  /** Somebody is chosen in "Remplacement de", and it is not said yet which absence it is about. */
  readonly isLinking = computed(() => !!this.remplacement_de() && !this.newlink());

  change(changed: Partial<Champs>): void {
    this.champs.update((champs) => ({ ...champs, ...changed }));
  }

  /** Chooses whom this shift replaces: it may fill one of her absences that are `libres`. Without any absence it makes one. */
  changeRemplacementDe(
    personneId: string | null,
    absences: readonly Horaire[],
    libres: readonly Lien[] = absences,
  ): void {
    this.remplacement_de.set(personneId);
    this.newlink.set(!!personneId && !absences.length);
    this.horairesToLink.set(libres);
  }

  /** Fills an absence, at its hours and place. */
  addHoraireId({ id, debut, fin, pause, mf_id, installation_id, fonction_id }: Lien): void {
    this.horaire_id.set(id);
    this.change({ debut, fin, pause, mf_id, installation_id, fonction_id });
    this.remplacement_de.set(null);
  }
}

/** Empty is empty, and only the time of day counts of an hour. */
export function memeValeur(champ: Champ, a: Partial<Champs>, b: Partial<Champs>): boolean {
  if (champ === 'debut' || champ === 'fin') return writeTime(a[champ]) === writeTime(b[champ]);
  return (a[champ] || null) === (b[champ] || null);
}

export const champsDe = (row: Champs): Champs => ({
  personne_id: row.personne_id,
  horairecode_id: row.horairecode_id,
  debut: row.debut,
  fin: row.fin,
  pause: row.pause,
  installation_id: row.installation_id,
  mf_id: row.mf_id,
  fonction_id: row.fonction_id,
  description: row.description,
});

/** What nobody fills yet of somebody's absences: others may have taken a part of one. */
export const liensDe = (
  absences: readonly Horaire[],
  remplacementsDe: (id: number) => readonly Horaire[],
): Lien[] =>
  absences.flatMap((absence) => {
    const { id, horairecode } = absence;
    const rows = remplacementsDe(id!);
    const libres = rows.length ? rows.filter(({ personne_id }) => !personne_id) : [absence];
    return libres.map((libre) => ({ ...champsDe(libre), id, horairecode }));
  });

export const champsDuModele = ({
  horaire_base,
  ferie,
  horaire: { horaire_base_modele: jour },
}: QuartModele): Champs => ({
  personne_id: horaire_base.personne_generate_id,
  horairecode_id: ferie?.id ?? jour.horairecode_id,
  debut: jour.debut,
  fin: jour.fin,
  pause: jour.pause_non_remu,
  installation_id: jour.installation_id,
  mf_id: jour.mf_id,
  fonction_id: jour.fonction_id,
  description: null,
});
