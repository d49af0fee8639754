import { exportation, statutFt, typeFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { markChanged, stateThere } from '../partenaires/transfertsComptables.ts';
import { day, now } from '../time.ts';
import { officialsOf, type Periode } from './feuillesTemps.ts';

type Ft = Row<'presence_ft'>;

/** Only the time of day counts, whatever day a row carries it on. */
export const hours = ({ debut, fin }: Pick<Ft, 'debut' | 'fin'>): string =>
  `${debut?.slice(11, 16)} ${fin?.slice(11, 16)}`;

const payOf = (row: Ft): string =>
  JSON.stringify([
    ...[row.personne_id, row.start_time && day(0, row.start_time), hours(row), row.pause_non_remu || 0],
    ...[row.horairecode_id, row.installation_id, row.fonction_id, row.statut],
  ]);
/** Payroll would do the same with both. */
export const isSamePay = (a: Ft, b: Ft): boolean => payOf(a) === payOf(b);

/** Payroll has the row, or is about to get it. */
export const isExported = ({ export: state }: Pick<Ft, 'export'>): boolean =>
  (state ?? exportation.non) !== exportation.non;

/** What payroll lacks of a timesheet as it stands now, or has no longer to pay: the rest would be paid twice. */
export const dueForPayroll = (db: Db, periode: Periode): Ft[] =>
  officialsOf(db, periode).filter((row) => row.approuve_cpe && !isSettled(row));

/** Payroll knows the row as it stands; of one that was removed before it left, it never hears. */
export const isSettled = (row: Ft): boolean =>
  row.export === exportation.faite || (row.statut !== statutFt.comptee && !isExported(row));

/**
 * Keeps what payroll has of a row that changes after its export: the next file takes that back. Whoever changed it may
 * not have known that it had left.
 */
export function followPayroll(db: Db, row: Ft, old: Ft | null): void {
  if (row.type_ft !== typeFt.officielle || !old) return;
  const isPaid = stateThere(db, 'presence_ft', old) === exportation.faite;
  // An export that is asked for once more may hang while the hours change.
  const changes = isExported(row) && row.export !== exportation.changeeDepuis && !isSamePay(row, old);
  if (isPaid && (changes || row.export === exportation.changeeDepuis)) {
    db.prepare('INSERT OR IGNORE INTO _paye (ligne, valeurs) VALUES (?, ?)').run(row.id, JSON.stringify(old));
    if (changes) markChanged(db, 'presence_ft', row);
  } else if (row.export !== old.export && [exportation.non, exportation.faite].includes(row.export as 0))
    db.prepare('DELETE FROM _paye WHERE ligne = ?').run(row.id);
}

/** What payroll has of a row that was changed since. */
export function paidOf(db: Db, row: Ft): Ft | null {
  if (row.export !== exportation.changeeDepuis) return null;
  const found = db.prepare('SELECT valeurs FROM _paye WHERE ligne = ?').get(row.id);
  return found ? (JSON.parse(found['valeurs'] as string) as Ft | null) : null;
}

/** Only hours that are still to leave anew are taken back by what payroll had of them. */
export function oublierPaye(db: Db): void {
  const leaving = db.all('presence_ft', { export: [exportation.demandee, exportation.changeeDepuis] });
  db.prepare('DELETE FROM _paye WHERE ligne NOT IN (SELECT value FROM json_each(?))').run(
    JSON.stringify(leaving.map(({ id }) => id)),
  );
}

/** A line of a file for payroll, with its employee. */
export interface LignePaie {
  readonly personneId: string;
  readonly cellules: readonly (string | number | null)[];
}
/** Whose hours a file holds, and of which days. */
export interface Demande {
  readonly employeeIds: readonly string[];
  readonly startDate: string;
  readonly endDate: string;
}
interface FichierPaie {
  readonly id: number;
  readonly date: string;
  /** Who had it made. */
  readonly par: string;
  readonly lignes: readonly LignePaie[];
}

export function garderFichier(
  db: Db,
  { startDate, endDate }: Demande,
  { par, lignes }: Pick<FichierPaie, 'par' | 'lignes'>,
): number {
  const { lastInsertRowid } = db
    .prepare('INSERT INTO _paie (debut, fin, date, par, lignes) VALUES (?, ?, ?, ?, ?)')
    .run(startDate, endDate, now(), par, JSON.stringify(lignes));
  return Number(lastInsertRowid);
}

/** The last file of a period that holds some of these employees, as it was, with their lines. */
export function dernierFichier(
  db: Db,
  { employeeIds, startDate, endDate }: Demande,
): FichierPaie | undefined {
  const rows = db
    .prepare('SELECT * FROM _paie WHERE debut = ? AND fin = ? ORDER BY id DESC')
    .all(startDate, endDate) as unknown as (Omit<FichierPaie, 'lignes'> & { lignes: string })[];
  return rows
    .map((row) => ({
      ...row,
      lignes: (JSON.parse(row.lignes) as LignePaie[]).filter(({ personneId }) =>
        employeeIds.includes(personneId),
      ),
    }))
    .find(({ lignes }) => lignes.length);
}
