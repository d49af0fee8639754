import {
  codeJour,
  exportation,
  isAbsence,
  planifieDans,
  statutPresence,
  typePersonne,
} from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import { sejoursOf } from '#domain/rules/sejours';
import type { Change, Db } from '../db.ts';
import { joursEntente } from '../ententes/ententes.ts';
import { lieuPrevu } from '../ententes/semainesEnfants.ts';
import { accord, heure } from '../french.ts';
import { sql } from '../sql.ts';
import { day, now } from '../time.ts';
import { noterAbsences, withdraw } from './joursPlanifies.ts';

type Debut = Row<'presence_debuts'>;
type Histo = Row<'presence_histo'>;
/** One person's period of a day, as its punches name it. */
type Punch = Pick<Row<'presence_debuts'>, 'personne_id' | 'service_id' | 'date'>;

/** The record with the hour that this arrival had is its own, also where the demonstration has written both. */
export function adopt(db: Db, { id, personne_id, service_id, installation_id, debut }: Debut) {
  const same = { personne_id, service_id, installation_id, start_time: debut };
  const record = db.one('presence_histo', { ...same, statut: statutPresence.sejour });
  const isFree = record && !db.prepare('SELECT 1 FROM _stay WHERE record = ?').get(record.id);
  if (isFree) mark(db, record.id, id);
}

/** A corrected punch may have left another day or person behind. */
export function deriveBothDays(db: Db, row: Punch, old: Punch | null): void {
  deriveDay(db, row);
  if (
    old &&
    (old.personne_id !== row.personne_id || old.date !== row.date || old.service_id !== row.service_id)
  )
    deriveDay(db, old);
}

/** Brings the records of one person's period of a day in line with its punches and codes. */
export function deriveDay(db: Db, { personne_id, service_id, date }: Punch): void {
  if (!personne_id || !date || isClosed(db, personne_id, date)) return;
  const journee = { personne_id, service_id, date: day(0, date) };
  const arrivees = db.all('presence_debuts', journee);
  const departs = db.all('presence_fins', journee);
  const records = db.all(
    'presence_histo',
    sql`personne_id = ${personne_id} AND service_id IS ${service_id}
      AND start_time >= ${journee.date} AND start_time < ${day(1, date)} ORDER BY start_time, id`,
  );
  const codes = records.filter(({ statut }) => statut === statutPresence.codeJour);
  const stays = records.filter(({ statut }) => statut === statutPresence.sejour);
  const places = new Set([...arrivees, ...stays].map(({ installation_id }) => installation_id));
  for (const installation_id of places) {
    const isHere = (row: { installation_id: number | null }) => row.installation_id === installation_id;
    const sejours = sejoursOf(arrivees.filter(isHere), departs.filter(isHere));
    recordStays(db, sejours, stays.filter(isHere));
  }
  // Who comes after all is not absent; of several codes the one that was chosen last holds.
  const inOrder = codes.toSorted(byChoice);
  const last = arrivees.length ? undefined : inOrder.at(-1);
  for (const code of inOrder) {
    if (code === last) continue;
    const planned = removeCode(db, code, last);
    if (arrivees.length && isAbsence(code.horairecode_id))
      noterAbsences(db, planned.length ? planned : [plannedFrom(code)]);
  }
}

/** The planned day that the attendance screen makes with a code: those from elsewhere may have none. */
const plannedFrom = (code: Histo): Partial<Row<'horaire'>> => {
  const { personne_id, bc_id, installation_id, mf_id, service_id, horairecode_id } = code;
  const period = { start_time: day(0, code.start_time!), end_time: day(1, code.start_time!) };
  const whose = { personne_id, bc_id, installation_id, mf_id, service_id };
  return { ...whose, horairecode_id, ...period, type: 0, mod: planifieDans.horaireEnfants };
};

const isClosed = (db: Db, personne_id: string, date: string): boolean =>
  !!db.prepare('SELECT 1 FROM _closed_day WHERE personne_id = ? AND date = ?').get(personne_id, day(0, date));

/** The office has gone through this day: punches that come later change nothing on it. */
export function closeDay(db: Db, personne_id: string | null, date: string): void {
  db.prepare('INSERT OR IGNORE INTO _closed_day (personne_id, date) VALUES (?, ?)').run(
    personne_id,
    day(0, date),
  );
}

/** What was noted without a connection, and the records of that day don't show: without a word nobody would know. */
export function nameUnrecorded(db: Db, punch: Debut | Row<'presence_fins'>): void {
  const { personne_id, service_id, date } = punch;
  if (!personne_id || !date || !isClosed(db, personne_id, date)) return;
  const stays = db.all(
    'presence_histo',
    sql`personne_id = ${personne_id} AND service_id IS ${service_id} AND statut = ${statutPresence.sejour}
      AND start_time >= ${day(0, date)} AND start_time < ${day(1, date)}`,
  );
  const isArrival = 'debut' in punch;
  const time = (isArrival ? punch.debut : punch.fin) ?? date;
  // Whoever was entered as present has come; when she left, the office can only have guessed.
  if (stays.some(({ end_time }) => isArrival || end_time?.slice(0, 16) === time.slice(0, 16))) return;
  db.notices.add(
    "La journée a été corrigée entre-temps\u00a0: ceci n'y est pas inscrit. À vérifier avec le bureau\u00a0:",
  );
  const who = prenomNom(db.one('personne', { id: personne_id }));
  db.notices.add(`${who}, ${date.slice(0, 10)}, ${isArrival ? 'arrivée' : 'départ'} à ${heure(time)}`);
}

/**
 * A device without a connection can't ask whether a child who arrives is still in another installation. Shown in both, she
 * would be looked for where she is not.
 */
export function nameElsewhere(db: Db, { personne_id, installation_id, date }: Debut): void {
  const enfant = db.one('personne', { id: personne_id, personne_type_id: typePersonne.enfant });
  if (!enfant || date !== day()) return;
  const stays = db.all(
    'presence_histo',
    sql`personne_id = ${personne_id} AND statut = ${statutPresence.sejour} AND start_time >= ${date}`,
  );
  const here = stays.filter((stay) => stay.installation_id === installation_id);
  const there = stays.find(
    (stay) => !here.includes(stay) && !stay.end_time && here.some((own) => overlaps(own, stay)),
  );
  if (!there) return;
  const lieu = db.one('installation', { id: there.installation_id })?.nom ?? '';
  db.notices.add(
    `${prenomNom(enfant)} est aussi inscrit${accord(enfant)} à un autre endroit\u00a0: ${lieu}. Vérifiez où est l'enfant, et inscrivez son départ là où il n'est plus.`,
  );
}

/** The punches of a period have their say again, whatever was corrected since. */
export function openPeriod(db: Db, punch: Punch): void {
  const { personne_id, date } = punch;
  db.prepare('DELETE FROM _closed_day WHERE personne_id = ? AND date = ?').run(personne_id, day(0, date!));
  deriveDay(db, punch);
}

/** Whoever corrects a record after its day was over has the last word on that day. */
export function closeCorrected(db: Db, { state, row, old }: Change<'presence_histo'>): void {
  const date = row.start_time && day(0, row.start_time);
  if (!date || date >= day()) return;
  const isStay = row.statut === statutPresence.sejour;
  const isMarked = !!punchOf(db, row.id);
  const isByHand = {
    // Devices without a connection send the codes of their day later.
    Added: !isMarked && (isStay || day(0, row.date_load ?? date) > date),
    Modified:
      (['start_time', 'end_time', 'statut', 'horairecode_id'] as const).some(
        (field) => row[field] !== old?.[field],
      ) && !(isStay && isMarked && isPunched(db, row)),
    // The rule itself lets a record go before it removes it.
    Deleted: isMarked,
  }[state];
  if (isByHand) closeDay(db, row.personne_id, date);
}

/** A day code has its say among the punches and codes of its day; on a day that the office has corrected since, none. */
export function applyCode(db: Db, { state, row }: Change<'presence_histo'>): void {
  const { personne_id, start_time, date_load } = row;
  const isOfItsDay = !!start_time && !!date_load && date_load < day(1, start_time);
  if (state === 'Added' && isOfItsDay && isClosed(db, personne_id!, start_time))
    removeCode(db, row, undefined);
  else deriveDay(db, { ...row, date: start_time });
}

/** A record that a correction takes away, with the planned day of its code. */
export function removeRecord(db: Db, record: Histo): void {
  if (record.statut === statutPresence.codeJour) removeCode(db, record, undefined);
  else db.remove('presence_histo', { id: record.id });
}

/** The planned day made with the code goes with it. Rows of work without a connection are not tied to each other. */
function removeCode(db: Db, code: Histo, last: Histo | undefined): Row<'horaire'>[] {
  const { personne_id, service_id, horairecode_id, horaire_id, start_time } = code;
  db.remove('presence_histo', { id: code.id });
  if (!isAbsence(horairecode_id)) return [];
  const made = horaire_id
    ? db.all('horaire', { id: horaire_id })
    : db.all('horaire', {
        personne_id,
        service_id,
        horairecode_id,
        start_time: day(0, start_time!),
        mod: planifieDans.horaireEnfants,
      });
  const kept = last?.horaire_id ?? (last?.horairecode_id === horairecode_id ? made.at(-1)?.id : null);
  const gone = made.filter(({ id }) => id !== kept);
  withdraw(db, gone);
  return gone;
}

const byChoice = (a: Histo, b: Histo) =>
  (a.date_load ?? '').localeCompare(b.date_load ?? '') || a.id! - b.id!;

/**
 * What was planned for a stay: some children are in another group on some days. Whoever comes in place of another, or on
 * a day beside the agreement, is a replacement in the day's records too.
 */
function planOf(db: Db, { personne_id, service_id, date }: Punch): Pick<Histo, 'horairecode_id' | 'mf_id'> {
  const { presence, remplacement } = codeJour;
  const personne = db.one('personne', { id: personne_id });
  const prevu = joursEntente(db, date!, date!, personne_id).find(
    ({ code, semaine }) => code && semaine.service_id === service_id,
  );
  const isReplacement =
    prevu?.code === 'R' ||
    !!db.one('horaire', { personne_id, service_id, start_time: date, horairecode_id: remplacement });
  return {
    horairecode_id: isReplacement ? remplacement : presence,
    mf_id: (personne && prevu ? lieuPrevu(prevu, personne) : personne)?.mf_id ?? null,
  };
}

type Sejours = ReturnType<typeof sejoursOf<Row<'presence_debuts'>, Row<'presence_fins'>>>;

/** Keeps one record a stay. Only records that punches have made follow them. */
function recordStays(db: Db, sejours: Sejours, records: readonly Histo[]): void {
  const punches = new Map(records.map(({ id }) => [id, punchOf(db, id)]));
  const free = new Set(records);
  const take = (record: Histo | undefined) => {
    if (record) free.delete(record);
    return record;
  };
  const own = new Map(
    sejours.map(({ arrivee }) => {
      const made = ({ id }: Histo) => punches.get(id) === arrivee.id;
      const same = ({ id, start_time }: Histo) => !punches.get(id) && start_time === arrivee.debut;
      return [arrivee, take([...free].find(made) ?? [...free].find(same))];
    }),
  );
  for (const { arrivee, depart } of sejours) {
    const times = { start_time: arrivee.debut, end_time: depart?.fin ?? null };
    const record = own.get(arrivee) ?? take([...free].find(({ id }) => punches.get(id)));
    if (!record) {
      const byHand = [...free].find((row) => overlaps(row, times));
      if (byHand) {
        if (!byHand.end_time && times.end_time) change(db, byHand, { end_time: times.end_time });
        continue;
      }
      const { personne_id, service_id, installation_id, bc_id } = arrivee;
      const { id } = db.save('presence_histo', {
        personne_id,
        service_id,
        installation_id,
        bc_id,
        ...times,
        ...planOf(db, arrivee),
        statut: statutPresence.sejour,
        date_load: now(),
        imported: exportation.non,
      });
      mark(db, id, arrivee.id);
      continue;
    }
    if (punches.get(record.id) !== arrivee.id) mark(db, record.id, arrivee.id);
    change(db, record, times);
  }
  for (const { id } of free) {
    if (!punches.get(id)) continue;
    unmark(db, id);
    db.remove('presence_histo', { id });
  }
}

/** A record whose hours are no longer those of its punches was corrected by hand: from now on they leave it alone. */
export function release(db: Db, record: Histo): void {
  if (punchOf(db, record.id) && !isPunched(db, record)) unmark(db, record.id);
}

/** As it stands now: its punches may have moved it again since the change that asks. */
function isPunched(db: Db, { id }: Histo): boolean {
  const record = db.one('presence_histo', { id });
  if (!record) return false;
  const { personne_id, start_time, end_time } = record;
  return (
    db.one('presence_debuts', { id: Number(punchOf(db, id)) })?.debut === start_time &&
    (!end_time || !!db.one('presence_fins', { personne_id, fin: end_time }))
  );
}

/** A replacement that is planned, or taken back, only after the arrival. */
export function recode(db: Db, { personne_id, service_id, start_time }: Row<'horaire'>): void {
  const date = day(0, start_time!);
  const records = db.all(
    'presence_histo',
    sql`personne_id = ${personne_id} AND service_id IS ${service_id}
      AND horairecode_id IN (${codeJour.presence}, ${codeJour.remplacement})
      AND statut = ${statutPresence.sejour} AND start_time >= ${date} AND start_time < ${day(1, date)}`,
  );
  if (!records.length) return;
  const { horairecode_id } = planOf(db, { personne_id, service_id, date });
  for (const record of records) change(db, record, { horairecode_id });
}

/** The arrival that has made a record, if one has. */
const punchOf = (db: Db, record: number | null) =>
  db.prepare('SELECT debut FROM _stay WHERE record = ?').get(record)?.['debut'];
const unmark = (db: Db, record: number | null) =>
  db.prepare('DELETE FROM _stay WHERE record = ?').run(record);
const mark = (db: Db, record: number | null, debut: number | null) =>
  db.prepare('INSERT OR REPLACE INTO _stay (record, debut) VALUES (?, ?)').run(record, debut);

function overlaps({ start_time, end_time }: Histo, stay: Pick<Histo, 'start_time' | 'end_time'>): boolean {
  const begins = (a: string | null, b: string | null) => !b || (a ?? '') < b;
  return begins(start_time, stay.end_time) && begins(stay.start_time, end_time);
}

function change(db: Db, record: Histo, values: Partial<Histo>): void {
  const fields = Object.keys(values) as (keyof Histo)[];
  if (fields.every((field) => record[field] === values[field])) return;
  db.save('presence_histo', { id: record.id, ...values });
}
