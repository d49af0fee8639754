import type { Entity } from '#domain/entities/index';
import { dayNumber, plusDays } from '#domain/rules/cycle';
import { seTouchent } from '#domain/rules/durees';
import type { Datacontext } from '../../../services/datacontext.ts';
import { absence } from '../horaires/listes.ts';
import type { PeriodeHoraire, QuartModele } from '../horaires/semaine.ts';
import type { Horaire } from '../service/temps.ts';
import { type Carte, type Champs, champsDuModele } from './carte.ts';
import { joursSuivants, valideJour } from './serie.ts';

interface Contexte {
  readonly datacontext: Datacontext;
  readonly periode: PeriodeHoraire;
  /** The presence code of shifts that wait for somebody. */
  readonly horairecode_default_id: number | null;
  /** What the models give an employee on a date. */
  readonly quartsOf: (personneId: string, date: Date) => readonly QuartModele[];
}

/** Writes the changed cards into the cache, and gives the row of each; the caller saves them all together. */
export function saveHoraire(cartes: readonly Carte[], contexte: Contexte): Map<Carte, Horaire> {
  const rows = new Map<Carte, Horaire>();
  for (const carte of cartes.filter((one) => one.isChanged())) {
    const row = ecrire(carte, contexte);
    if (row) rows.set(carte, row);
  }
  return rows;
}

function ecrire(carte: Carte, contexte: Contexte): Horaire | null {
  const { datacontext } = contexte;
  if (carte.removedRemplacants()) {
    for (const row of datacontext.horaire.getAllLinkedHoraireLocal(carte.horaire!.id!))
      row.personne_id = null;
  }
  if (carte.deleted()) {
    datacontext.horaire.dropReplacements(carte.horaire!.id!);
    datacontext.horaire.remove(carte.horaire!);
    return null;
  }
  const date = carte.date()!;
  const serie = carte.serie();
  let row: Horaire | null = null;
  if (!serie || valideJour(serie, date, date)) {
    const wasAway = carte.horaire?.horairecode?.type === absence;
    row = rowOf(carte, date, contexte);
    if (wasAway && row.horairecode?.type !== absence) datacontext.horaire.dropReplacements(row.id!);
    row.horaire_id = carte.horaire_id();
    lier(carte, row, date, contexte);
  }
  for (const day of serie ? joursSuivants(serie, date) : []) {
    // Who is away already stays so, as on a holiday.
    if (propre(carte.champs(), day, contexte)?.horairecode?.type === absence) continue;
    // A note is about its own day.
    lier(carte, creer({ ...carte.champs(), description: null }, day, contexte), day, contexte);
  }
  return row;
}

/** The stored row, or a new one in the place of the model's shift. */
function rowOf(carte: Carte, date: Date, contexte: Contexte): Horaire {
  const champs = carte.champs();
  if (carte.horaire) {
    // What others have changed meanwhile stays.
    const changed = carte.changes().map((champ) => [champ, champs[champ]]);
    return Object.assign(carte.horaire, Object.fromEntries(changed));
  }
  const isSameDay = carte.quart && dayNumber(carte.quart.horaire.start_time) === dayNumber(date);
  if (!isSameDay) return creer(champs, date, contexte);
  return Object.assign(contexte.datacontext.horaires.createFromModel(carte.quart), champs);
}

/** Who is away leaves a shift that waits for somebody; who replaces somebody makes her absent. */
function lier(carte: Carte, row: Horaire, date: Date, contexte: Contexte): void {
  const { horaire, horairecode } = contexte.datacontext;
  const code = horairecode.getLocalById(row.horairecode_id ?? 0);
  const isReplaced = horaire.getAllLinkedHoraireLocal(row.id!).length > 0;
  const champs = { ...carte.champs(), description: null };
  if (code?.type === absence && code.remplace === 1 && !isReplaced) {
    const horairecode_id = contexte.horairecode_default_id;
    creer({ ...champs, personne_id: null, horairecode_id }, date, contexte, row.id);
  }
  if (carte.newlink()) row.horaire_id = absenter(carte, champs, date, contexte).id;
}

/**
 * The absence of whoever is replaced. It takes the place of the shift that she has that day, with its hours, break and
 * function; only without one it is at the hours of the replacement.
 */
function absenter(carte: Carte, champs: Champs, day: Date, contexte: Contexte): Horaire {
  const [personne_id, horairecode_id] = [carte.remplacement_de()!, carte.horairecode_raison_id()];
  const rows = duJour(personne_id, day, contexte);
  const quarts = contexte.quartsOf(personne_id, day);
  const touche = (heures: Pick<Champs, 'debut' | 'fin'>) => seTouchent(champs, heures);
  const prevu = (row: Horaire) => row.horairecode?.type !== absence;
  const row =
    rows.find(touche) ??
    (quarts.some(({ horaire }) => touche(horaire.horaire_base_modele)) ? undefined : rows.find(prevu));
  if (row) return prevu(row) ? Object.assign(row, { horairecode_id }) : row;
  const quart = quarts.find(({ horaire }) => touche(horaire.horaire_base_modele)) ?? quarts[0];
  return creer({ ...(quart ? champsDuModele(quart) : champs), personne_id, horairecode_id }, day, contexte);
}

/**
 * A new row; it stands in for the shift that a model gives her at these hours, which would count twice. A row that she
 * has at these hours takes the values over.
 */
function creer(champs: Champs, day: Date, contexte: Contexte, horaire_id: number | null = null): Horaire {
  const { debut, fin, installation_id, horairecode_id, personne_id } = champs;
  const { datacontext, periode } = contexte;
  const quart = personne_id
    ? contexte.quartsOf(personne_id, day).find((one) => seTouchent(champs, one.horaire.horaire_base_modele))
    : undefined;
  const own = propre(champs, day, contexte);
  if (own) return Object.assign(own, champs, horaire_id && { horaire_id });
  const row: Horaire = datacontext.horaires.create({
    periode: periode satisfies Entity<'horaire_periode'>,
    day,
    debut,
    fin,
    installation_id,
    horairecode_id,
  });
  return Object.assign(row, champs, { horaire_id, horaire_base_id: quart?.horaire_base.id ?? null });
}

/** The row that she has at these hours already. */
const propre = (champs: Champs, day: Date, contexte: Contexte): Horaire | undefined =>
  champs.personne_id
    ? duJour(champs.personne_id, day, contexte).find((row) => seTouchent(champs, row))
    : undefined;

const duJour = (personne_id: string, day: Date, { datacontext }: Contexte): Horaire[] =>
  datacontext.horaire.getAllLocalSync({
    predicate: {
      type: 0,
      personne_id,
      horaire_tache_id: null,
      start_time: { ge: day, lt: plusDays(day, 1) },
    },
  });
