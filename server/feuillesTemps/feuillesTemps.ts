import { etat, exportation, statutFt, typeFt, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { dayNumber } from '#domain/rules/cycle';
import { getDuree, seTouchent, toHH_MM } from '#domain/rules/durees';
import { getDebutSemaine } from '#domain/rules/periodePaie';
import type { Db } from '../db.ts';
import { quartsOf, type Quart } from '../horaires/quarts.ts';
import { submission, writeSubmission } from './feuillesTemps.rules.ts';
import { within } from '../rules.ts';
import { type Sql, sql } from '../sql.ts';
import { day, daysBetween } from '../time.ts';

type Ft = Row<'presence_ft'>;
type Source = 'horaire' | 'presence';

const exported: readonly number[] = [exportation.demandee, exportation.faite, exportation.changeeDepuis];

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
        WHERE statut = 0 AND end_time IS NOT NULL AND ${within('start_time', start, end)}))`,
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
    sql`personne_id = ${personneId} AND statut = 0 AND end_time IS NOT NULL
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
  const shared = {
    personne_id: periode.personneId,
    type_ft: typeFt.employe,
    statut: statutFt.comptee,
    imported: true,
  };
  const found =
    source === 'horaire'
      ? planned(db, periode).map((quart) => ({
          ...shared,
          bc_id: quart.bc_id,
          start_time: day(0, quart.start_time!),
          debut: quart.debut,
          fin: quart.fin,
          pause_non_remu: quart.pause ?? 0,
          horairecode_id: quart.horairecode_id,
          installation_id: quart.installation_id,
          fonction_id: quart.fonction_id,
        }))
      : stays(db, periode).map((stay) => ({
          ...shared,
          bc_id: stay.bc_id,
          start_time: day(0, stay.start_time!),
          debut: stay.start_time,
          fin: stay.end_time,
          pause_non_remu: 0,
          installation_id: stay.installation_id,
          fonction_id: values.fonction_id ?? onlyFonction(db, periode.personneId),
          horairecode_id:
            values.horairecode_id ?? db.one('liste_rappel_param', {})?.horairecode_default_id ?? null,
        }));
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
      const { id } = db.save('presence_ft', row);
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

/** Only the time of day counts, whatever day a row carries it on. */
const hours = ({ debut, fin }: Pick<Ft, 'debut' | 'fin'>) => `${debut?.slice(11, 16)} ${fin?.slice(11, 16)}`;

/** Functions are paid differently: of several, the employee or her manager chooses. */
function onlyFonction(db: Db, personne_id: string) {
  const [first, ...others] = db.all('educatrice_fonction', { personne_id });
  return (!others.length && first?.fonction_id) || null;
}

/**
 * Closes the employee's rows of a period and takes them over into the official timesheet, where that has none of the day.
 * `again`: she may have got it back after payroll had some days; what she has added to these is taken over too.
 */
export function submit(db: Db, periode: Periode, { again = false } = {}): void {
  const { personneId: personne_id, start, end } = periode;
  // Employees choose where a period begins: some of its days may be closed already.
  const left = new Set(
    daysBetween(day(0, start), end)
      .map((date) => day(0, date))
      .filter((date) => !submission(db, personne_id, date)),
  );
  if (!left.size) return;
  const rows = rowsOf(db, periode);
  const kept = Map.groupBy(of(rows, typeFt.officielle), ({ start_time }) => day(0, start_time!));
  const isMissing = (row: Ft) => {
    const there = kept.get(day(0, row.start_time!)) ?? [];
    const isPaid = there.every((one) => exported.includes(one.export ?? 0));
    return !there.length || (again && isPaid && !there.some((one) => seTouchent(one, row)));
  };
  writeSubmission(db, () => {
    for (const row of of(rows, typeFt.employe).filter(({ start_time }) => left.has(day(0, start_time!)))) {
      if (!row.approuve_employe) db.save('presence_ft', { id: row.id, approuve_employe: true });
      if (row.statut !== statutFt.comptee || !isMissing(row)) continue;
      db.save('presence_ft', {
        ...row,
        id: null,
        type_ft: typeFt.officielle,
        approuve_employe: true,
        approuve_cpe: false,
        export: exportation.non,
      });
    }
  });
  db.save('presence_ft_approbation', { personne_id, date_debut: day(0, start), date_fin: day(0, end) });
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
  for (const row of rowsOf(db, periode)) {
    if (row.type_ft === typeFt.employe) db.save('presence_ft', { id: row.id, approuve_employe: false });
    else if (!exported.includes(row.export ?? 0)) db.remove('presence_ft', { id: row.id });
  }
}

/** Approves the official rows of a period. Hours of which something is missing wait for the manager: payroll could not pay them. */
export function approve(db: Db, periode: Periode): void {
  for (const row of of(rowsOf(db, periode), typeFt.officielle)) {
    const canPass = row.statut !== statutFt.comptee || isWhole(row);
    if (!row.approuve_cpe && canPass) db.save('presence_ft', { id: row.id, approuve_cpe: true });
  }
}

const isWhole = (row: Ft): boolean =>
  minutes(row) > 0 && !!row.horairecode_id && !!row.installation_id && !!row.fonction_id;

/** What payroll lacks of a timesheet as it stands now: the rest would be paid twice. `again`: rows that never arrived. */
export const dueForPayroll = (db: Db, periode: Periode, again?: ReadonlyMap<number, unknown>): Ft[] =>
  of(rowsOf(db, periode), typeFt.officielle).filter(
    (row) =>
      row.approuve_cpe &&
      row.statut === statutFt.comptee &&
      (row.export !== exportation.faite || again?.has(row.id!)),
  );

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
    transfert: state.approuve && counted.every((row) => row.export === exportation.faite),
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

/** The first day of the pay week that holds a date: that on which the pay cycle begins, else Sunday. */
export const payWeekOf = (db: Db, date: string): string =>
  day(0, getDebutSemaine(db.one('liste_rappel_param', {}), day(0, date)));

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
