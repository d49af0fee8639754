import { codeJour, exportation, isAbsence, statutPresence, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { fermetureLe } from '#domain/rules/heuresOuverture';
import type { Refus } from '#domain/rules/semaineEnfant';
import { prenomNom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { refuse } from '../errors.ts';
import { joursEntente, type JourEntente } from '../ententes/ententes.ts';
import { closeDay, openPeriod, removeRecord } from './journees.ts';
import { isSejour, lieuPrevu, secondsOfDay } from '../ententes/semainesEnfants.ts';
import { sql } from '../sql.ts';
import { at, day, now, seconds } from '../time.ts';

type Histo = Row<'presence_histo'>;

/** The batch corrections that write a code in the place of what was recorded. */
const codes = {
  absence: codeJour.absence,
  vacances: codeJour.vacances,
  maladie: codeJour.maladie,
  fermeture: codeJour.ferie,
} as const;
const actions = [...Object.keys(codes), 'reset', 'depart'] as const;
export type Correction = keyof typeof codes | 'reset' | 'depart';
export const isCorrection = (action: string): action is Correction => actions.includes(action);

/** When a child usually comes and leaves, in seconds of the day. */
export interface Habitude {
  readonly arrivee: number;
  readonly depart: number;
}

/** The average hours of the last two months before a date. Who goes home at noon and comes back leaves in the evening. */
export function habitudes(db: Db, before: string, personneId?: string): Map<string, Habitude> {
  const time = (field: string) => `strftime('%s', ${field}) - strftime('%s', substr(${field}, 1, 10))`;
  const rows = db
    .prepare(
      `SELECT personne_id, avg(arrivee) AS arrivee, avg(depart) AS depart FROM (
         SELECT personne_id, min(${time('start_time')}) AS arrivee, max(${time('end_time')}) AS depart
         FROM presence_histo WHERE statut = ? AND start_time >= ? AND start_time < ? ${personneId ? 'AND personne_id = ?' : ''}
         GROUP BY personne_id, substr(start_time, 1, 10) HAVING min(ifnull(end_time, '') > start_time)
       ) GROUP BY personne_id`,
    )
    .all(statutPresence.sejour, day(-60, before), before, ...(personneId ? [personneId] : []));
  const toFive = (value: unknown) => Math.round(Number(value) / 300) * 300;
  return new Map(
    rows.map((row) => [
      String(row['personne_id']),
      { arrivee: toFive(row['arrivee']), depart: toFive(row['depart']) },
    ]),
  );
}

/** The usual hours of a child who has none yet: those of most families. */
export const habitudeCourante: Habitude = { arrivee: 8 * 3600, depart: 16.5 * 3600 };

const enTransfert = 'Ses présences sont en cours de transfert.';

interface Jour {
  readonly db: Db;
  readonly enfant: Row<'personne'>;
  readonly date: string;
  readonly rows: readonly Histo[];
  readonly prevu: JourEntente | undefined;
}

/**
 * Corrects past days of many children. A child whose attendance is just leaving for the accounting software stays as she
 * is, and is named in the answer.
 */
export function corriger(
  db: Db,
  action: Correction,
  { enfantIds, dates }: { readonly enfantIds: readonly string[]; readonly dates: readonly string[] },
): Refus[] {
  const past = dates.filter((date) => date < day()).toSorted();
  if (!past.length) return [];
  const enfants = db.all('personne', {
    id: [...enfantIds],
    personne_type_id: typePersonne.enfant,
  });
  // Asked once for all of them: a house has hundreds.
  const prevus = Map.groupBy(joursEntente(db, past[0]!, past.at(-1)!), ({ contrat }) => contrat.personne_id);
  return enfants.flatMap((enfant) => {
    const jours = past.map((date) => jourOf(db, enfant, date, undefined, prevus.get(enfant.id) ?? []));
    if (jours.some(({ rows }) => rows.some(({ imported }) => imported === exportation.demandee))) {
      return [{ personneId: enfant.id!, nom: prenomNom(enfant), raison: enTransfert }];
    }
    for (const jour of jours) corrigerJour(action, jour);
    return [];
  });
}

/**
 * A school corrects a past day where it plans the coming ones, period by period: whoever was away gets the code, and
 * whoever came without being recorded, or left so, has the hours of the period. Taken back, what was recorded on that day
 * holds again.
 */
export function corrigerPeriode(db: Db, planned: Row<'horaire'>, isTakenBack = false): void {
  const { id: horaire_id, service_id, horairecode_id } = planned;
  const date = day(0, planned.start_time!);
  const enfant = db.one('personne', { id: planned.personne_id, personne_type_id: typePersonne.enfant });
  if (!enfant) return;
  const read = () => {
    const { rows, ...jour } = jourOf(db, enfant, date, service_id);
    if (rows.some(({ imported }) => imported === exportation.demandee)) refuse(enTransfert);
    return { ...jour, rows };
  };
  const own = { service_id, horaire_id };
  if (!isTakenBack && isAbsence(horairecode_id)) {
    const jour = read();
    const [kept, ...others] = codesFirst(jour.rows);
    closeDay(db, enfant.id, date);
    for (const row of others) db.remove('presence_histo', { id: row.id });
    return writeCode(jour, horairecode_id!, kept, own);
  }
  for (const row of read().rows)
    if (!isSejour(row) || (isTakenBack && row.horaire_id === horaire_id))
      db.remove('presence_histo', { id: row.id });
  openPeriod(db, { personne_id: enfant.id, service_id, date });
  closeDay(db, enfant.id, date);
  const jour = read();
  if (isTakenBack) return;
  const service = db.one('service', { id: service_id });
  const [arrivee, depart] = [service?.heure_debut, service?.heure_fin].map((time) => seconds(time ?? ''));
  const heures = arrivee && depart ? { arrivee, depart } : habitudeOf(jour);
  if (!jour.rows.length) return writeSejour(jour, heures, own);
  for (const { id, start_time } of jour.rows.filter(isOpen)) {
    // Who came after the end went on to class.
    const depart = Math.max(heures.depart, secondsOfDay(start_time!));
    db.save('presence_histo', { id, end_time: timeOn(date, depart) });
  }
}

/** Records the usual hours on the days when the child was expected and nothing was recorded; says on how many. */
export function inscrireHabitude(db: Db, enfant: Row<'personne'>, dates: readonly string[]): number {
  const empty = dates
    .filter((date) => date < day())
    .map((date) => jourOf(db, enfant, date))
    .filter(({ rows, prevu }) => prevu && !rows.length);
  for (const jour of empty) addSejour(jour);
  return empty.length;
}

/** The whole day, or one of its periods. */
function jourOf(
  db: Db,
  enfant: Row<'personne'>,
  date: string,
  service_id?: number | null,
  prevus = joursEntente(db, date, date, enfant.id),
): Jour {
  const isAsked = (one: number | null) => service_id === undefined || one === service_id;
  const rows = db
    .all(
      'presence_histo',
      sql`personne_id = ${enfant.id} AND start_time >= ${date} AND start_time < ${day(1, date)}`,
    )
    .filter((row) => isAsked(row.service_id));
  const prevu = prevus.find(
    (one) => one.date === day(0, date) && one.code && isAsked(one.semaine.service_id),
  );
  return { db, enfant, date, rows, prevu };
}

const isOpen = (row: Histo) => isSejour(row) && !row.end_time;

const codesFirst = (rows: readonly Histo[]) =>
  rows.toSorted((a, b) => Number(isSejour(a)) - Number(isSejour(b)));

function corrigerJour(action: Correction, jour: Jour): void {
  const { db, enfant, date, rows, prevu } = jour;
  // Whoever comes on some days only is not absent on the others.
  if (!rows.length && !prevu) return;
  closeDay(db, enfant.id, date);
  if (action === 'depart') return addDepartures(jour);
  if (action === 'reset') {
    const isKept = !!prevu && rows.some(isSejour);
    for (const row of rows) if (!isKept || !isSejour(row)) removeRecord(db, row);
    if (prevu && !isKept) addSejour(jour);
    return;
  }
  const [kept, ...others] = codesFirst(rows);
  for (const row of others) removeRecord(db, row);
  writeCode(jour, codes[action], kept);
}

function writeCode(jour: Jour, horairecode_id: number, kept?: Histo, own: Partial<Histo> = {}): void {
  const { db, date } = jour;
  db.save('presence_histo', {
    ...(kept ? { id: kept.id } : rowOf(jour)),
    ...own,
    ...{ horairecode_id, start_time: date, end_time: null },
    statut: statutPresence.codeJour,
  });
}

const rowOf = ({ enfant, prevu }: Jour): Partial<Histo> => ({
  personne_id: enfant.id,
  bc_id: enfant.bc_id,
  service_id: prevu?.semaine.service_id ?? null,
  ...(prevu ? lieuPrevu(prevu, enfant) : { installation_id: enfant.installation_id, mf_id: enfant.mf_id }),
  date_load: now(),
  imported: exportation.non,
});

const habitudeOf = ({ db, enfant, date }: Jour): Habitude =>
  habitudes(db, date, enfant.id!).get(enfant.id!) ?? habitudeCourante;

const timeOn = (date: string, second: number): string =>
  at(date, new Date(second * 1000).toISOString().slice(11, 19));

/** Whoever is expected on a holiday stays at home all the same. */
function addSejour(jour: Jour): void {
  const { db, enfant, date } = jour;
  closeDay(db, enfant.id, date);
  if (db.one('ferie', { date_ferie: date })) return writeCode(jour, codeJour.ferie);
  writeSejour(jour, habitudeOf(jour));
}

function writeSejour(jour: Jour, { arrivee, depart }: Habitude, own: Partial<Histo> = {}): void {
  const { db, date, prevu } = jour;
  db.save('presence_histo', {
    ...rowOf(jour),
    ...own,
    start_time: timeOn(date, arrivee),
    end_time: timeOn(date, depart),
    statut: statutPresence.sejour,
    horairecode_id: prevu?.code === 'R' ? codeJour.remplacement : codeJour.presence,
  });
}

/** The usual hour, else closing time for whoever came later than that. */
function addDepartures(jour: Jour): void {
  const { db, date, rows } = jour;
  const usual = habitudeOf(jour).depart;
  for (const row of rows.filter(isOpen)) {
    const arrival = secondsOfDay(row.start_time!);
    const installation = db.one('installation', { id: row.installation_id });
    const closing = seconds(fermetureLe(installation, date) ?? '');
    const depart = [usual, closing ?? 0].find((second) => second > arrival) ?? 24 * 3600 - 60;
    db.save('presence_histo', { id: row.id, end_time: timeOn(date, depart) });
  }
}
