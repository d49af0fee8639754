import { dayNumber, plusDays } from '#domain/rules/cycle';
import { couper, getDuree, seTouchent } from '#domain/rules/durees';
import type { Datacontext } from '../../../services/datacontext.ts';
import { absence, presence } from '../horaires/listes.ts';
import type { PeriodeHoraire, QuartModele } from '../horaires/semaine.ts';
import { type Horaire, refusPause } from '../service/temps.ts';
import { type Carte, type Champs, champsDe, champsDuModele } from './carte.ts';
import { joursSuivants, valideJour } from './serie.ts';

export interface Contexte {
  readonly datacontext: Datacontext;
  readonly periodeDu: (date: Date) => PeriodeHoraire;
  /** The presence code of shifts that wait for somebody. */
  readonly horairecode_default_id: number | null;
  /** What the models give an employee on a date. */
  readonly quartsOf: (personneId: string, date: Date) => readonly QuartModele[];
  readonly isClosed: (date: Date) => boolean;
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
    for (const row of datacontext.horaire.getRemplacements(carte.horaire!.id!)) row.personne_id = null;
  }
  if (carte.deleted()) {
    for (const row of exception(carte.horaire!, contexte)) {
      // Whom she replaced may still be away.
      const absente = row.horairecode?.type === absence ? row.horaire_remplacement_de : null;
      datacontext.horaire.dropReplacements(
        row.id!,
        absente?.horairecode?.type === absence ? absente.id : null,
      );
      datacontext.horaire.remove(row);
    }
    return null;
  }
  const date = carte.date()!;
  const serie = carte.serie();
  let row: Horaire | null = null;
  if (!serie || valideJour(serie, date, date)) {
    const wasAway = carte.horaire?.horairecode?.type === absence;
    const [pris, ...autresPris] = quartsPris(carte, carte.champs(), date, contexte);
    row = rowOf(carte, pris, date, contexte);
    if (wasAway && row.horairecode?.type !== absence) datacontext.horaire.dropReplacements(row.id!);
    if (carte.horaire) row.horaire_id = carte.horaire_id();
    lier(carte, row, date, contexte);
    for (const autre of autresPris) lier(carte, placer(carte, autre, date, contexte), date, contexte);
  }
  for (const day of joursSuivants(serie, date)) {
    if (resteFerie(carte, day, contexte)) continue;
    // A note is about its own day.
    for (const pris of quartsPris(carte, { ...carte.champs(), description: null }, day, contexte)) {
      // Who is away already stays so.
      if (propre(pris, day, contexte)?.horairecode?.type === absence) continue;
      lier(carte, placer(carte, pris, day, contexte), day, contexte);
    }
  }
  return row;
}

/** A holiday takes no day off a vacation, and nobody is sought for it, nor replaced. */
const resteFerie = (carte: Carte, day: Date, contexte: Contexte): boolean =>
  (takesPlace(carte, contexte) || carte.newlink() || !!carte.horaire_id()) &&
  contexte.isClosed(day) &&
  !contexte.isClosed(carte.date()!);

/** The closed days that a series leaves as they are. */
export const joursFeries = (carte: Carte, contexte: Contexte): Date[] =>
  joursSuivants(carte.serie(), carte.date()).filter((day) => resteFerie(carte, day, contexte));

/** The days on which somebody gets a shift beside those that she has, and not in the place of one. */
export function joursAjoutes(carte: Carte, contexte: Contexte): Date[] {
  const [date, serie] = [carte.date(), carte.serie()];
  const isNew = !carte.horaire || carte.champs().personne_id !== carte.avant.personne_id;
  if (!date || !isNew || takesPlace(carte, contexte)) return [];
  const first = !serie || valideJour(serie, date, date) ? [date] : [];
  return [...first, ...joursSuivants(serie, date).filter((day) => !resteFerie(carte, day, contexte))];
}

/** What goes with a deleted row: without her absence of some hours, she has the whole shift of her model again. */
function exception(row: Horaire, contexte: Contexte): readonly Horaire[] {
  const { horaire_base_id, horairecode, personne_id, start_time } = row;
  if (!horaire_base_id || !personne_id || horairecode?.type !== absence) return [row];
  const parts = duJour(personne_id, start_time!, contexte).filter(
    (one) => one.horaire_base_id === horaire_base_id,
  );
  // While she is away at others, she works at these hours: the back-end sees to it.
  return parts.some((one) => one !== row && one.horairecode?.type === absence) ? [row] : parts;
}

/** The stored row, or a new one in the place of the model's shift. */
function rowOf(carte: Carte, pris: Pris, date: Date, contexte: Contexte): Horaire {
  const { champs } = pris;
  if (carte.horaire) {
    // What others have changed meanwhile stays.
    const changed = carte.changes().map((champ) => [champ, champs[champ]]);
    return Object.assign(carte.horaire, Object.fromEntries(changed));
  }
  if (!carte.quart || !isSameDay(carte, date)) return placer(carte, pris, date, contexte);
  return Object.assign(contexte.datacontext.horaires.createFromModel(carte.quart), champs);
}

/** The day of the model's shift that the card shows. */
const isSameDay = ({ quart }: Carte, date: Date): boolean =>
  !!quart && dayNumber(quart.horaire.start_time) === dayNumber(date);

/** Who is away leaves a shift that waits for somebody; who replaces somebody fills her absence. */
function lier(carte: Carte, row: Horaire, date: Date, contexte: Contexte): void {
  const { horaire, horairecode } = contexte.datacontext;
  const code = horairecode.getLocalById(row.horairecode_id ?? 0);
  const isReplaced = horaire.getAllLinkedHoraireLocal(row.id!).length > 0;
  // Nobody misses her where she replaced somebody who comes after all.
  const isMissed = row.horaire_remplacement_de?.horairecode?.type !== presence;
  const champs = { ...champsDe(row), description: null };
  if (code?.type === absence && code.remplace === 1 && !isReplaced && isMissed) {
    const horairecode_id = contexte.horairecode_default_id;
    creer({ ...champs, personne_id: null, horairecode_id, horaire_id: row.id }, date, contexte);
  }
  const [remplacee, ...autres] = carte.newlink()
    ? absenter(carte, champs, date, contexte)
    : [absenceDuJour(carte, date, contexte) ?? []].flat();
  if (!remplacee) return;
  if (autres.length) {
    // Of a day in several shifts, each is filled by one of its own.
    const suite = autres.map(({ debut, id: horaire_id }, i) =>
      creer({ ...champs, debut, fin: autres[i + 1]?.debut ?? champs.fin, horaire_id }, date, contexte),
    );
    row.fin = autres[0]!.debut;
    garderUnePause([row, ...suite]);
  }
  // On a later day somebody else may have been found already: she works there too, in nobody's place.
  const isLater = dayNumber(date) !== dayNumber(carte.date()!);
  const others = isLater ? horaire.getRemplacements(remplacee.id!) : [];
  const isTaken = others.some((other) => other.personne_id && other !== row && seTouchent(other, row));
  if (!isTaken) row.horaire_id = remplacee.id;
}

/** The absence that was chosen; on another day, the one that the same person has then. */
function absenceDuJour(carte: Carte, day: Date, contexte: Contexte): Horaire | undefined {
  const chosen = contexte.datacontext.horaire.getLocalHoraireByIdSync(carte.horaire_id() ?? 0);
  if (!chosen?.personne_id || dayNumber(chosen.start_time!) === dayNumber(day)) return chosen ?? undefined;
  return duJour(chosen.personne_id, day, contexte).find(
    (row) => row.horairecode?.type === absence && seTouchent(carte.champs(), row),
  );
}

/** The absences of whoever is replaced, at these hours, one for each of her shifts: she keeps the rest of them. */
function absenter(carte: Carte, champs: Champs, day: Date, contexte: Contexte): Horaire[] {
  const [personne_id, horairecode_id] = [carte.remplacement_de()!, carte.horairecode_raison_id()];
  const { horaires } = contexte.datacontext;
  const creerDe = (quart: QuartModele) =>
    Object.assign(horaires.createFromModel(quart), champsDuModele(quart));
  const isPlanned = ({ horairecode }: Horaire) => horairecode?.type !== absence;
  const [own, quarts] = [duJour(personne_id, day, contexte), contexte.quartsOf(personne_id, day)];
  const rows = own.filter((row) => seTouchent(champs, row));
  const prevus = [
    ...rows.filter(isPlanned),
    ...quarts.filter(({ horaire }) => seTouchent(champs, horaire.horaire_base_modele)).map(creerDe),
  ];
  if (!prevus.length) {
    // Who comes at other hours takes over her shift all the same.
    const autre = rows[0] ?? own.find(isPlanned) ?? quarts.slice(0, 1).map(creerDe)[0];
    if (!autre) return [creer({ ...champs, personne_id, horairecode_id }, day, contexte)];
    return [isPlanned(autre) ? Object.assign(autre, { horairecode_id }) : autre];
  }
  for (const row of prevus) {
    const { commun, restes } = couper(row, champs);
    const { horaire_id, horaire_base_id } = row;
    const parts = restes.map((heures) =>
      creer({ ...champsDe(row), horaire_id, horaire_base_id, ...heures }, day, contexte),
    );
    Object.assign(row, commun, { horairecode_id });
    garderUnePause([row, ...parts]);
  }
  return prevus.sort((a, b) => getDuree(b.debut, a.debut));
}

/** The one break of a shift that is cut stays in the longest part, which has room for it. */
function garderUnePause(parts: readonly Horaire[]): void {
  const [, ...others] = parts.toSorted((a, b) => getDuree(b.debut, b.fin) - getDuree(a.debut, a.fin));
  for (const other of others) other.pause = null;
}

/** What a card writes on a day, and the hours at which a shift stands there that gives way to it. */
interface Pris {
  readonly champs: Champs;
  readonly place: Pick<Champs, 'debut' | 'fin'>;
}

/**
 * An absence takes all that she has on a day at its hours, be it several shifts. On later days nobody is away from more
 * than that: each shift keeps what the user has not changed.
 */
function quartsPris(carte: Carte, champs: Champs, day: Date, contexte: Contexte): readonly [Pris, ...Pris[]] {
  // A changed shift may have moved to hours that this day doesn't know.
  const place = carte.quart ? carte.avant : champs;
  const whole = { champs, place };
  if (carte.horaire || isSameDay(carte, day) || !champs.personne_id || !isAbsence(carte, contexte))
    return [whole];
  const quarts = [
    ...duJour(champs.personne_id, day, contexte).map(champsDe),
    ...contexte.quartsOf(champs.personne_id, day).map(champsDuModele),
  ].filter((quart) => seTouchent(place, quart));
  // Of its own day, the card says the hours.
  const isShown = dayNumber(day) === dayNumber(carte.date()!);
  if (isShown && quarts.length < 2) return [whole];
  const saisis = Object.fromEntries(carte.changes().map((champ) => [champ, champs[champ]]));
  const [first, ...others] = quarts.map((quart) => {
    const { debut, fin, pause } = quart;
    const heures = quarts.length > 1 && { debut, fin, pause };
    const description = champs.description ?? quart.description;
    const ecrits = { ...quart, ...saisis, ...heures, description };
    // Half an hour away has no room for the break of the whole day.
    return { champs: refusPause(ecrits) ? { ...ecrits, pause: null } : ecrits, place: quart };
  });
  return first ? [first, ...others] : [whole];
}

const isAbsence = ({ champs }: Carte, { datacontext }: Contexte): boolean =>
  datacontext.horairecode.getLocalById(champs().horairecode_id ?? 0)?.type === absence;

/** An absence, and a changed shift that goes on, take the place of the shift of a day; a further one stands beside it. */
const takesPlace = (carte: Carte, contexte: Contexte): boolean => !!carte.quart || isAbsence(carte, contexte);

function placer(carte: Carte, pris: Pris, day: Date, contexte: Contexte): Horaire {
  const { champs, place } = pris;
  if (!takesPlace(carte, contexte)) return creer(champs, day, contexte);
  const own = propre(pris, day, contexte);
  if (own) return Object.assign(own, champs);
  const quart = champs.personne_id
    ? contexte
        .quartsOf(champs.personne_id, day)
        .find(({ horaire }) => seTouchent(place, horaire.horaire_base_modele))
    : undefined;
  return creer({ ...champs, horaire_base_id: quart?.horaire_base.id ?? null }, day, contexte);
}

function creer(
  champs: Champs & Partial<Pick<Horaire, 'horaire_id' | 'horaire_base_id'>>,
  day: Date,
  { datacontext, periodeDu }: Contexte,
): Horaire {
  const { debut, fin, installation_id, horairecode_id } = champs;
  const values = { periode: periodeDu(day), day, debut, fin, installation_id, horairecode_id };
  return Object.assign(datacontext.horaires.create(values), champs);
}

/** The row that she has at these hours already. */
const propre = ({ champs, place }: Pris, day: Date, contexte: Contexte): Horaire | undefined =>
  champs.personne_id
    ? duJour(champs.personne_id, day, contexte).find((row) => seTouchent(place, row))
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
