import { etat, exportation, statutFt, statutPresence, typeFt, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { dayNumber } from '#domain/rules/cycle';
import { getDuree, seTouchent, toHH_MM } from '#domain/rules/durees';
import { copieHoraire, copiePresence, joursEnDouble, seuleFonction } from '#domain/rules/feuilleTemps';
import type { Db } from '../db.ts';
import { quartsOf, type Quart } from '../horaires/quarts.ts';
import { refusApprobation } from './approbation.ts';
import { submission, writeSubmission } from './feuillesTemps.rules.ts';
import { hours, isExported, isSamePay } from './paie.ts';
import { within } from '../rules.ts';
import { type Sql, sql } from '../sql.ts';
import { day, daysBetween } from '../time.ts';

type Ft = Row<'presence_ft'>;
type Source = 'horaire' | 'presence';

export interface Periode {
  readonly personneId: string;
  readonly start: string;
  readonly end: string;
}

export const rowsOf = (db: Db, { personneId, start, end }: Periode): Ft[] =>
  db.all(
    'presence_ft',
    sql`personne_id = ${personneId} AND ${within('start_time', start, end)}
      ORDER BY start_time, substr(debut, 12)`,
  );
const of = (rows: readonly Ft[], type: number) => rows.filter(({ type_ft }) => type_ft === type);

const isActif = sql`statut = ${etat.actif}`;

/** The employees by name: the active ones, or those who fit. */
export const employesParNom = (db: Db, who = isActif): Row<'personne'>[] =>
  db.all(
    'personne',
    sql`personne_type_id = ${typePersonne.employe} AND ${who} ORDER BY sortable(nom), sortable(prenom)`,
  );

/** Whose timesheets a period has: also who worked in it and has left since is paid for her last days. */
export const employesDe = (
  db: Db,
  { start, end }: Pick<Periode, 'start' | 'end'>,
  who: Sql = sql`TRUE`,
): Row<'personne'>[] =>
  employesParNom(
    db,
    sql`${who} AND (${isActif} OR statut IN ${[etat.inactif, etat.archive]} AND id IN (
      SELECT personne_id FROM presence_ft WHERE statut = ${statutFt.comptee} AND ${within('start_time', start, end)}
      UNION SELECT personne_id FROM presence_histo
        WHERE statut = ${statutPresence.sejour} AND end_time IS NOT NULL AND ${within('start_time', start, end)}))`,
  );

/** The code that a planned code has on timesheets; none when it does not belong there. */
function codesOf(db: Db): (id: number | null) => number | null {
  const codes = new Map(db.all('horairecode').map((code) => [code.id, code]));
  return (id) => {
    const code = codes.get(id);
    return code?.transfert_ft ? (code.horairecode_ft_id ?? code.id) : null;
  };
}

/** Planned shifts that belong on a timesheet, under their timesheet codes. */
function planned(db: Db, { personneId, start, end }: Periode): Quart[] {
  const codeOf = codesOf(db);
  return quartsOf(db, start, end, personneId)
    .map((quart) => ({ ...quart, horairecode_id: codeOf(quart.horairecode_id) }))
    .filter(({ horairecode_id }) => horairecode_id !== null);
}

const stays = (db: Db, { personneId, start, end }: Periode) =>
  db.all(
    'presence_histo',
    sql`personne_id = ${personneId} AND statut = ${statutPresence.sejour} AND end_time IS NOT NULL
      AND ${within('start_time', start, end)} ORDER BY start_time`,
  );

/**
 * Copies into the employee's timesheet what it does not hold yet of the schedule or of the recorded presences. Days that
 * she has filled otherwise, changed or submitted stay as they are, and what she has removed does not come back; only
 * when she asks herself (`again`) is a day filled on which nothing is left.
 */
export function copy(
  db: Db,
  periode: Periode,
  source: Source,
  {
    again,
    ...values
  }: Partial<Pick<Ft, 'fonction_id' | 'horairecode_id'>> & { readonly again?: boolean } = {},
): void {
  const { personneId: personne_id } = periode;
  const codes = {
    fonction_id:
      values.fonction_id ??
      seuleFonction(db.all('educatrice_fonction', { personne_id }).map(({ fonction_id }) => fonction_id)),
    horairecode_id: values.horairecode_id ?? db.one('liste_rappel_param', {})?.horairecode_default_id ?? null,
  };
  const found =
    source === 'horaire'
      ? planned(db, periode).map((quart) =>
          copieHoraire(day(0, quart.start_time!), quart, { ...codes, horairecode_id: quart.horairecode_id }),
        )
      : stays(db, periode).map((stay) => copiePresence(day(0, stay.start_time!), stay, codes));
  if (source === 'horaire') dropOutdated(db, periode, found);
  const noted = notedDays(db, periode);
  for (const [date, fresh] of Map.groupBy(found, ({ start_time }) => start_time)) {
    const rows = noted.get(date) ?? [];
    const kept = again && rows.every(({ statut }) => statut !== statutFt.comptee) ? [] : rows;
    const isCopy = (row: Ft) =>
      row.imported && !row.approuve_employe && fresh.some((one) => hours(one) === hours(row));
    if (!kept.every(isCopy)) continue;
    const held = new Set(kept.map(hours));
    for (const row of fresh) {
      if (held.has(hours(row))) continue;
      held.add(hours(row));
      const { id } = db.save('presence_ft', { ...row, personne_id });
      if (source === 'horaire')
        db.prepare('INSERT OR REPLACE INTO _copie (ligne, valeurs) VALUES (?, ?)').run(id, valuesOf(row));
    }
  }
}

const notedDays = (db: Db, periode: Periode) =>
  Map.groupBy(of(rowsOf(db, periode), typeFt.employe), ({ start_time }) => day(0, start_time!));

/** A day copied from the schedule goes with it until somebody changes the copy: a leave granted later is no work. */
function dropOutdated(db: Db, periode: Periode, planned: readonly Partial<Ft>[]): void {
  const copied = db.prepare('SELECT valeurs FROM _copie WHERE ligne = ?');
  const isUntouched = (row: Ft) => !row.approuve_employe && copied.get(row.id)?.['valeurs'] === valuesOf(row);
  const { personneId: personne_id, start, end } = periode;
  const stored = new Set(
    db
      .all('horaire', sql`personne_id = ${personne_id} AND type = 0 AND ${within('start_time', start, end)}`)
      .map(({ start_time }) => day(0, start_time!)),
  );
  const asPlanned = new Set(planned.map((row) => `${row.start_time} ${valuesOf(row)}`));
  for (const [date, rows] of notedDays(db, periode)) {
    if (!rows.every(isUntouched)) continue;
    // A model that is changed now says nothing of hours that were worked by it.
    if (date < day() && !stored.has(date)) continue;
    for (const row of rows) {
      if (!asPlanned.has(`${date} ${valuesOf(row)}`)) db.remove('presence_ft', { id: row.id });
    }
  }
}

/** All that an employee may change of a copied shift. */
const valuesOf = (row: Partial<Ft>): string =>
  JSON.stringify([
    ...[hours({ debut: row.debut ?? null, fin: row.fin ?? null }), row.pause_non_remu ?? 0, row.statut],
    ...[row.horairecode_id, row.installation_id, row.fonction_id, row.note_employe || null],
  ]);

/**
 * Closes the employee's rows of a period and takes them over into the official timesheet, where that has none of the day.
 * What she has changed on a day that was given back to her takes the place of what payroll has of it. `again`: hours
 * that she adds to a day which payroll has without her are taken over too.
 */
export function submit(db: Db, periode: Periode, { again = false } = {}): void {
  const { personneId: personne_id, start, end } = periode;
  // Employees choose where a period begins: some of its days may be closed already.
  const left = daysBetween(day(0, start), end)
    .map((date) => day(0, date))
    .filter((date) => !submission(db, personne_id, date));
  if (!left.length) return;
  const rows = rowsOf(db, periode);
  const [officials, own] = [typeFt.officielle, typeFt.employe].map((type) =>
    Map.groupBy(of(rows, type), ({ start_time }) => day(0, start_time!)),
  ) as [Map<string, Ft[]>, Map<string, Ft[]>];
  writeSubmission(db, () => {
    for (const date of left) {
      const [there, noted] = [officials.get(date) ?? [], own.get(date) ?? []];
      for (const row of noted) {
        if (!row.approuve_employe) db.save('presence_ft', { id: row.id, approuve_employe: true });
      }
      const counted = noted.filter(({ statut }) => statut === statutFt.comptee);
      const rendu = takeRendu(db, personne_id, date);
      if (there.length && rendu !== undefined) {
        if (rendu !== dayValuesOf(noted)) replaceDay(db, there, counted);
        continue;
      }
      const isMissing = (row: Ft) =>
        !there.length || (again && there.every(isExported) && !there.some((one) => seTouchent(one, row)));
      for (const row of counted.filter(isMissing)) addOfficial(db, row);
    }
  });
  db.save('presence_ft_approbation', { personne_id, date_debut: day(0, start), date_fin: day(0, end) });
}

const addOfficial = (db: Db, row: Ft) =>
  db.save('presence_ft', {
    ...row,
    id: null,
    type_ft: typeFt.officielle,
    approuve_employe: true,
    approuve_cpe: false,
    export: exportation.non,
  });

/** Gives the official rows of a day the hours that its employee has noted now. The manager approves what changes. */
function replaceDay(db: Db, officials: readonly Ft[], own: readonly Ft[]): void {
  const left = new Set(officials.filter(({ statut }) => statut === statutFt.comptee));
  const take = (fits: (official: Ft) => boolean) => {
    const found = [...left].find(fits);
    if (found) left.delete(found);
    return found;
  };
  const same = own.map((row) => take((official) => isSamePay(official, row)));
  for (const [i, row] of own.entries()) {
    const official = same[i] ?? take((one) => seTouchent(one, row));
    if (!official) addOfficial(db, row);
    else {
      const { debut, fin, pause_non_remu, horairecode_id, installation_id, fonction_id, note_employe } = row;
      db.save('presence_ft', {
        id: official.id,
        note_employe,
        ...(!same[i] && {
          debut,
          fin,
          pause_non_remu,
          horairecode_id,
          installation_id,
          fonction_id,
          approuve_cpe: false,
        }),
      });
    }
  }
  for (const { id } of left) db.save('presence_ft', { id, statut: statutFt.retiree, approuve_cpe: false });
}

const dayValuesOf = (rows: readonly Ft[]): string => JSON.stringify(rows.map(valuesOf).sort());

/** How an employee's day stood when she got it back. */
function takeRendu(db: Db, personne_id: string, date: string): string | undefined {
  const found = db
    .prepare('DELETE FROM _rendu WHERE personne_id = ? AND date = ? RETURNING valeurs')
    .get(personne_id, date);
  return found && String(found['valeurs']);
}

/** Fills what is missing in a timesheet and submits it, also when its employee has submitted it with days missing. */
export function complete(db: Db, periode: Periode, sources: readonly Source[]): void {
  open(db, periode);
  for (const source of sources) copy(db, periode, source);
  submit(db, periode);
}

/** Several submissions may close parts of the period; what they close before and after it stays closed. */
function open(db: Db, { personneId: personne_id, start, end }: Periode): void {
  let found;
  while ((found = submission(db, personne_id, start, end))) {
    const { id, date_debut, date_fin } = found;
    db.remove('presence_ft_approbation', { id });
    if (date_debut! < day(0, start))
      db.save('presence_ft_approbation', { personne_id, date_debut, date_fin: day(-1, start) });
    if (date_fin! > day(0, end))
      db.save('presence_ft_approbation', { personne_id, date_debut: day(1, end), date_fin });
  }
}

/** Gives a timesheet back to its employee. What the manager did with it is lost, unless payroll has it already. */
export function reopen(db: Db, periode: Periode): void {
  open(db, periode);
  const rows = rowsOf(db, periode);
  const keep = db.prepare('INSERT OR IGNORE INTO _rendu (personne_id, date, valeurs) VALUES (?, ?, ?)');
  const own = Map.groupBy(of(rows, typeFt.employe), ({ start_time }) => day(0, start_time!));
  for (const row of rows) {
    const date = day(0, row.start_time!);
    if (row.type_ft === typeFt.employe) db.save('presence_ft', { id: row.id, approuve_employe: false });
    else if (isExported(row)) keep.run(periode.personneId, date, dayValuesOf(own.get(date) ?? []));
    else db.remove('presence_ft', { id: row.id });
  }
}

/** Approves the official rows of a period. Says why not, where the manager has to look at them first. */
export function approve(db: Db, periode: Periode): string | null {
  const waiting = of(rowsOf(db, periode), typeFt.officielle).filter(({ approuve_cpe }) => !approuve_cpe);
  const refus = waiting.length ? refusApprobation(db, periode) : null;
  if (!refus) for (const { id } of waiting) db.save('presence_ft', { id, approuve_cpe: true });
  return refus;
}

/** The days of the official timesheet whose hours overlap. */
export const enDouble = (db: Db, periode: Periode): string[] =>
  joursEnDouble(of(rowsOf(db, periode), typeFt.officielle));

/** What payroll lacks of a timesheet as it stands now, or has no longer to pay: the rest would be paid twice. */
export const dueForPayroll = (db: Db, periode: Periode): Ft[] =>
  of(rowsOf(db, periode), typeFt.officielle).filter((row) => row.approuve_cpe && !isSettled(row));

/** Payroll knows the row as it stands; of one that was removed before it left, it never hears. */
const isSettled = (row: Ft): boolean =>
  row.export === exportation.faite || (row.statut !== statutFt.comptee && !isExported(row));

/** The state of one employee's timesheet, as the manager's list shows it. */
export function summaryOf(db: Db, periode: Periode) {
  const { officials, employees, ...state } = stateOf(db, periode);
  const horaires = planned(db, periode);
  const puces = stays(db, periode);
  const [official, own] = [officials, employees].map((rows) =>
    rows.filter(({ statut }) => statut === statutFt.comptee),
  ) as [Ft[], Ft[]];
  const counted = officials.length ? official : own;
  return {
    personneId: periode.personneId,
    ...state,
    approuveEmploye: employees.length > 0 && employees.every(({ approuve_employe }) => approuve_employe),
    hasHoraire: horaires.length > 0,
    hasNote: officials.some(hasNote),
    hasNoteEmpl: employees.some(hasNote),
    duree: total(official),
    dureeEmpl: total(own),
    dureeHoraire: total(horaires),
    dureePuces: puces.length ? total(puces.map(asBlock)) : null,
    codes: distinctCodes(officials),
    codesEmpl: distinctCodes(employees),
    codesHoraire: distinctCodes(horaires),
    asPlanned:
      counted.length > 0 &&
      perDay(counted) === perDay(horaires) &&
      // Before the approval, what the employee has noted otherwise is for the manager to see.
      (state.approuve || !own.length || perDay(own) === perDay(counted)),
    transfert: state.approuve && officials.every(isSettled),
  };
}

const hasNote = ({ note_employe, note_cpe }: Ft) => !!(note_employe || note_cpe);

interface Block {
  readonly start_time: string | null;
  readonly debut: string | null;
  readonly fin: string | null;
  readonly pause_non_remu?: number | null;
  readonly pause?: number | null;
  readonly horairecode_id: number | null;
}
const asBlock = ({ start_time, end_time, horairecode_id }: Row<'presence_histo'>): Block => ({
  start_time,
  debut: start_time,
  fin: end_time,
  horairecode_id,
});
const minutes = ({ debut, fin, pause_non_remu, pause }: Block) =>
  Math.floor(getDuree(debut, fin, pause_non_remu ?? pause));
const total = (blocks: readonly Block[]) => toHH_MM(blocks.reduce((sum, block) => sum + minutes(block), 0));
const distinctCodes = (blocks: readonly Block[]) =>
  [...new Set(blocks.map(({ horairecode_id }) => horairecode_id))].filter((id) => id !== null);

/** Minutes a day and code, in a form that compares. */
function perDay(blocks: readonly Block[]): string {
  const sums = new Map<string, number>();
  for (const block of blocks) {
    const key = `${day(0, block.start_time!)} ${block.horairecode_id}`;
    sums.set(key, (sums.get(key) ?? 0) + minutes(block));
  }
  return JSON.stringify([...sums].sort(([a], [b]) => a.localeCompare(b)));
}

/** 0 not started, 1 in progress, 2 submitted, 3 approved: week after week, each from its first day. */
export function weeksOf(
  db: Db,
  { personneId, start, end }: Periode,
): { start_week: string; status: number }[] {
  const weeks = Math.ceil((dayNumber(end) - dayNumber(start) + 1) / 7);
  return Array.from({ length: weeks }, (_, index) => {
    const start_week = day(index * 7, start);
    const { approuve, locked, hasFtEmpl, hasFt } = stateOf(db, {
      personneId,
      start: start_week,
      end: day(6, start_week),
    });
    // What a manager approved before the employee submits still leaves her the other days.
    return { start_week, status: locked ? (approuve ? 3 : 2) : hasFtEmpl || hasFt ? 1 : 0 };
  });
}

function stateOf(db: Db, periode: Periode) {
  const rows = rowsOf(db, periode);
  const [officials, employees] = [of(rows, typeFt.officielle), of(rows, typeFt.employe)];
  const locked = !!submission(db, periode.personneId, periode.start, periode.end);
  const official = new Set(officials.map(({ start_time }) => day(0, start_time!)));
  /** Hours that nobody has submitted yet would be forgotten behind the approval of other days. */
  const isWhole =
    locked ||
    employees.every(
      ({ statut, start_time }) => statut !== statutFt.comptee || official.has(day(0, start_time!)),
    );
  return {
    officials,
    employees,
    locked,
    approuve: officials.length > 0 && isWhole && officials.every(({ approuve_cpe }) => approuve_cpe),
    hasFt: officials.length > 0,
    hasFtEmpl: employees.length > 0,
  };
}
