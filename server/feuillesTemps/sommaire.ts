import { statutFt, typeFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { dayNumber } from '#domain/rules/cycle';
import { getDuree, minutesQuart, toHH_MM } from '#domain/rules/durees';
import type { Db } from '../db.ts';
import { day } from '../time.ts';
import { ofType, type Periode, planned, rowsOf, stays, submission } from './feuillesTemps.ts';
import { isSettled } from './paie.ts';

type Ft = Row<'presence_ft'>;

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
    dureeHoraire: toHH_MM(horaires.reduce((sum, quart) => sum + minutesQuart(quart), 0)),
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
  getDuree(debut, fin, pause_non_remu ?? pause);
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
  const [officials, employees] = [ofType(rows, typeFt.officielle), ofType(rows, typeFt.employe)];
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
