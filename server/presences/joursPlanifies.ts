import {
  codeJour,
  exportation,
  isAbsence,
  statutPresence,
  typePersonne,
  typeSondage,
} from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { sansCode } from '#domain/rules/notesDuJour';
import { concerne, estOuvert } from '#domain/rules/sondages';
import { daily } from '../daily.ts';
import type { Change, Db } from '../db.ts';
import { joursEntente } from '../ententes/ententes.ts';
import { lieuPrevu } from '../ententes/semainesEnfants.ts';
import { departures } from '../personnes/departs.ts';
import { within } from '../rules.ts';
import { sql } from '../sql.ts';
import { day, now } from '../time.ts';

/** Takes back what these planned days say of the day, but no note. */
export function withdraw(db: Db, rows: readonly Row<'horaire'>[]): void {
  for (const row of rows) {
    const rest = sansCode(row);
    if (rest) db.save('horaire', { id: row.id, ...rest });
    else db.remove('horaire', { id: row.id });
  }
}

/**
 * Parents confirm the days of an agreement. Where it has been made shorter since, and no other one holds, nobody awaits the
 * child on them.
 */
export function reprendreConfirmations(db: Db, { personne_id, date_debut, date_fin }: Row<'contrat'>): void {
  const during = within('start_time', [day(), date_debut ?? ''].sort().at(-1)!, date_fin);
  const confirmes = db.all(
    'horaire',
    sql`type = 0 AND personne_id = ${personne_id} AND horairecode_id = ${codeJour.confirme} AND ${during}
      ORDER BY start_time`,
  );
  if (!confirmes.length) return;
  const [first, last] = [confirmes[0]!, confirmes.at(-1)!].map(({ start_time }) => start_time!);
  const dates = new Set(joursEntente(db, first!, last!, personne_id).map(({ date }) => date));
  withdraw(
    db,
    confirmes.filter(({ start_time }) => !dates.has(day(0, start_time!))),
  );
}

/** Whoever arrives in the place of another child has her day planned by the same tap. */
export function noterRemplacement(db: Db, { id, personne_id }: Row<'presence_debuts'>): void {
  const made = db.changes
    .filter((change): change is Change<'horaire'> => change.type === 'horaire')
    .find(
      ({ state, row }) =>
        state === 'Added' && row.personne_id === personne_id && row.horairecode_id === codeJour.remplacement,
    );
  if (made)
    db.prepare('INSERT OR REPLACE INTO _remplacement (debut, horaire) VALUES (?, ?)').run(id, made.row.id);
}

/** A tap that was a mistake leaves nobody awaited who was not. */
export function reprendreRemplacement(db: Db, { id }: Row<'presence_debuts'>): void {
  const made = db.prepare('SELECT horaire FROM _remplacement WHERE debut = ?').get(id);
  if (made)
    withdraw(db, db.all('horaire', { id: Number(made['horaire']), horairecode_id: codeJour.remplacement }));
}

/** Whoever comes after all is not away; what was planned is kept for the case that her arrival was a mistake. */
export function noterAbsences(db: Db, planned: readonly Partial<Row<'horaire'>>[]): void {
  for (const horaire of planned) {
    const { personne_id = null, service_id = null, start_time } = horaire;
    db.prepare('INSERT INTO _absence (personne_id, service_id, date, horaire) VALUES (?, ?, ?, ?)').run(
      personne_id,
      service_id,
      day(0, start_time!),
      JSON.stringify(horaire),
    );
  }
}

/** Without any arrival the child is away again, unless something else was planned since. */
export function reprendreAbsence(db: Db, { personne_id, service_id, date }: Row<'presence_debuts'>): void {
  const journee = { personne_id, service_id, date };
  if (db.one('presence_debuts', journee)) return;
  const ofPeriod = 'FROM _absence WHERE personne_id = ? AND service_id IS ? AND date = ?';
  const period = [personne_id, service_id, date];
  const kept = db.prepare(`SELECT horaire ${ofPeriod} ORDER BY rowid DESC`).get(...period);
  if (!kept) return;
  db.prepare(`DELETE ${ofPeriod}`).run(...period);
  const { id, ...absence } = JSON.parse(String(kept['horaire'])) as Row<'horaire'>;
  const planned = db.all('horaire', { personne_id, service_id, start_time: date, type: absence.type });
  if (planned.some(hasCode)) return;
  // What was written on the day has stayed, and may have been changed.
  if (planned.some((row) => row.id === id))
    db.save('horaire', { id, horairecode_id: absence.horairecode_id });
  else db.save('horaire', absence);
}

/**
 * Whom the schedule keeps away today is not awaited: the day's record says so. One who comes all the same takes it back,
 * and the planned day with it.
 */
export function followPlan(db: Db, saved: Row<'horaire'>, isDeleted = false): void {
  // Another rule may have taken the planned day back since it was saved.
  const horaire = isDeleted ? saved : db.one('horaire', { id: saved.id });
  if (!horaire) return;
  const { id, personne_id, service_id, horairecode_id, start_time } = horaire;
  const isOfToday = horaire.type === 0 && !!start_time && day(0, start_time) === day();
  const enfant = isOfToday && db.one('personne', { id: personne_id, personne_type_id: typePersonne.enfant });
  if (!enfant || departures(db, enfant.id)(enfant.id, day())) return;
  const records = db.all(
    'presence_histo',
    sql`personne_id = ${personne_id} AND service_id IS ${service_id}
      AND start_time >= ${day()} AND start_time < ${day(1)}`,
  );
  const own = records.find((record) => record.statut === statutPresence.codeJour && isOf(record, horaire));
  if (isDeleted || !isAbsence(horairecode_id)) {
    if (own) db.remove('presence_histo', { id: own.id });
  } else if (own) {
    if (own.horairecode_id !== horairecode_id)
      db.save('presence_histo', { id: own.id, horairecode_id, date_load: now() });
    // From now on one follows the other, whatever the office plans instead.
    else if (own.horaire_id !== id) db.save('presence_histo', { id: own.id, horaire_id: id });
  } else if (
    !records.some((row) => row.statut === statutPresence.sejour || row.horairecode_id === horairecode_id)
  )
    db.save('presence_histo', {
      personne_id,
      service_id,
      horairecode_id,
      horaire_id: id,
      ...lieuDe(db, horaire, enfant),
      bc_id: horaire.bc_id ?? enfant.bc_id,
      start_time: day(),
      statut: statutPresence.codeJour,
      date_load: now(),
      imported: exportation.non,
    });
}

/**
 * Each place shows its own children. What parents announce in the calendar names none, and since somebody has planned the
 * day the child may have changed: then it is that of today's agreement.
 */
function lieuDe(db: Db, { installation_id, mf_id, service_id }: Row<'horaire'>, enfant: Row<'personne'>) {
  const planned = {
    installation_id: installation_id ?? enfant.installation_id,
    mf_id: mf_id ?? enfant.mf_id,
  };
  const agreed = joursEntente(db, day(), day(), enfant.id)
    .filter(({ semaine }) => semaine.service_id === service_id)
    .map((jour) => lieuPrevu(jour, enfant));
  const isAgreed = agreed.some((lieu) => lieu.installation_id === planned.installation_id);
  return isAgreed ? planned : (agreed[0] ?? planned);
}

/** What was planned for today holds from midnight on, whether anybody is there or not. */
export function beginDay(db: Db): void {
  // Once: what somebody takes back afterwards stays taken back.
  daily(db, 'day', () => {
    const planned = db.all(
      'horaire',
      sql`type = 0 AND start_time = ${day()} AND id NOT IN
        (SELECT horaire_id FROM presence_histo WHERE start_time >= ${day()} AND horaire_id IS NOT NULL)`,
    );
    for (const horaire of planned) if (isAbsence(horaire.horairecode_id)) followPlan(db, horaire);
  });
}

/**
 * Two people who plan a child's day without seeing each other's row leave one: the code that came last holds, and what
 * both wrote stays. Without a code a row is a mere note.
 */
export function joinPlanned(db: Db, { id, ...saved }: Row<'horaire'>): void {
  const { personne_id, service_id, start_time, type, mf_id, installation_id } = saved;
  if (!personne_id || !start_time) return;
  const all = db.all('horaire', { personne_id, service_id, start_time, type });
  const row = all.find((one) => one.id === id);
  if (!row || all.length < 2) return;
  if (db.one('personne', { id: personne_id })?.personne_type_id !== typePersonne.enfant) return;
  // On a day of several agreements each has a row of its own.
  const isSplit = joursEntente(db, start_time, start_time, personne_id).length > 1;
  const isHere = (other: Row<'horaire'>) =>
    !isSplit || (other.mf_id === mf_id && other.installation_id === installation_id);
  const rows = [...all.filter((other) => other !== row && isHere(other)), row];
  const records = db
    .all('presence_histo', { personne_id, service_id, start_time, statut: statutPresence.codeJour })
    .map((record) => ({ ...record, planned: rows.find((one) => isOf(record, one)) }));
  const recorded = rows.filter((one) => records.some((record) => isOf(record, one)));
  // Of codes given on the attendance screen the one chosen last holds, whichever came first: `deriveDay` knows.
  const chosen = new Set(recorded.filter(hasCode).map(({ horairecode_id }) => horairecode_id));
  if (recorded.includes(row) && chosen.size > 1) return;

  // Who is there is not away: what she came as holds against an absence that somebody has noted without seeing her.
  const hasCome = !!db.one('presence_debuts', { personne_id, service_id, date: start_time });
  const cameAs = hasCome && rows.findLast((one) => hasCode(one) && !isAbsence(one.horairecode_id));
  const kept = cameAs || (rows.findLast(hasCode) ?? row);
  const gone = rows.filter((one) => one !== kept);
  if (!gone.length) return;
  for (const { id, planned } of records) {
    if (planned && planned !== kept && isAbsence(kept.horairecode_id))
      db.save('presence_histo', { id, horaire_id: kept.id });
  }
  const texts = (field: 'description' | 'note_employe') =>
    [...new Set(rows.flatMap((one) => one[field]?.trim() || []))].join('\n') || null;
  db.save('horaire', { id: kept.id, description: texts('description'), note_employe: texts('note_employe') });
  db.remove('horaire', { id: gone.map(({ id }) => id) });
}

/** Without a code a planned day is a mere note. */
const hasCode = ({ horairecode_id }: Pick<Row<'horaire'>, 'horairecode_id'>): boolean =>
  !!horairecode_id && horairecode_id !== codeJour.presence;

/** A code that stands is the parents' to change only while a survey asks about its day; a holiday never is. */
export function estAuxParents(
  db: Db,
  planned: Pick<Row<'horaire'>, 'horairecode_id' | 'start_time'>,
): boolean {
  const { horairecode_id, start_time } = planned;
  if (!hasCode(planned)) return true;
  if (horairecode_id === codeJour.ferie || !start_time) return false;
  return db
    .all('horaire_sondage', { type: typeSondage.portail })
    .some((sondage) => estOuvert(sondage, new Date()) && concerne(sondage, new Date(start_time)));
}

/** Rows of work without a connection are not tied to each other. */
const isOf = ({ horaire_id, horairecode_id }: Row<'presence_histo'>, planned: Row<'horaire'>): boolean =>
  horaire_id ? horaire_id === planned.id : horairecode_id === planned.horairecode_id;
