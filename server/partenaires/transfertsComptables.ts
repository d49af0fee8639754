import { exportation, statutFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { sql } from '../api.ts';
import type { Change, Db } from '../db.ts';
import type { Outbox } from '../outbox.ts';
import { within } from '../rules.ts';
import { quote, Sql } from '../sql.ts';

/** Presences and timesheets leave alike: requested first, exported once the software has them. */
const rowsOf = { presence_histo: 'imported', presence_ft: 'export' } as const;
type Kind = keyof typeof rowsOf;

const waiting = (db: Db, kind: Kind): Row<Kind>[] =>
  db.all(kind, sql`${new Sql(quote(rowsOf[kind]))} = ${exportation.demandee}`);

const stateOf = (kind: Kind, row: Row<Kind>): number =>
  (row as unknown as Record<string, number | null>)[rowsOf[kind]] ?? exportation.non;

const mark = (db: Db, kind: Kind, { id }: Row<Kind>, state: number): void =>
  void db.save(kind, { id, [rowsOf[kind]]: state });

/** Asks for the export of rows. What they were before is kept for whoever stops it. */
export function request(db: Db, kind: Kind, rows: readonly Row<Kind>[]): void {
  const keep = db.prepare('INSERT OR REPLACE INTO _demande (genre, ligne, avant) VALUES (?, ?, ?)');
  for (const row of rows) {
    const state = stateOf(kind, row);
    if (state === exportation.demandee) continue;
    keep.run(kind, row.id, state);
    mark(db, kind, row, exportation.demandee);
  }
}

/** Asks for the export of the presences that a condition names; what has left already, unchanged, stays. */
export function requestPresences(db: Db, condition: Sql): void {
  const rows = db.all(
    'presence_histo',
    sql`${condition} AND ifnull(imported, ${exportation.non}) <> ${exportation.faite}`,
  );
  request(db, 'presence_histo', rows);
  db.prepare(`UPDATE _retrait SET demande = 1 WHERE ${condition.text}`).run(...condition.values);
}

/** What a day of attendance is to the accounting software. */
const champs = [
  ...['personne_id', 'service_id', 'start_time', 'end_time', 'statut'],
  ...['horairecode_id', 'installation_id', 'mf_id'],
] as readonly (keyof Row<'presence_histo'>)[];

/**
 * A day that changes after its export leaves again, whoever changed it and whatever her device knew of the export; one
 * that is deleted is reported with the next export.
 */
export function followPresence(
  db: Db,
  { state, row, old }: Pick<Change<'presence_histo'>, 'state' | 'row' | 'old'>,
): void {
  if (state === 'Modified') {
    const isKnown = [row, old!].every(({ imported }) => imported === exportation.faite);
    if (isKnown && champs.some((champ) => row[champ] !== old![champ])) markChanged(db, 'presence_histo', row);
  } else if (state === 'Deleted' && hasLeft(db, 'presence_histo', row)) {
    db.prepare(
      'INSERT INTO _retrait (ligne, personne_id, installation_id, start_time, valeurs) VALUES (?, ?, ?, ?, ?)',
    ).run(row.id, row.personne_id, row.installation_id, row.start_time, JSON.stringify(row));
  }
}

/** How a row stands with the software: one that is on its way is known there as it was before, if at all. */
export function stateThere(db: Db, kind: Kind, row: Row<Kind>): number {
  const state = stateOf(kind, row);
  return state === exportation.demandee ? stateBefore(db, kind, row) : state;
}
const hasLeft = (db: Db, kind: Kind, row: Row<Kind>): boolean =>
  stateThere(db, kind, row) !== exportation.non;

/** Says of a row that the software has it as it was; if it is on its way again, for whoever stops that. */
export function markChanged(db: Db, kind: Kind, row: Row<Kind>): void {
  if (stateOf(kind, row) !== exportation.demandee) mark(db, kind, row, exportation.changeeDepuis);
  else
    db.prepare('UPDATE _demande SET avant = ? WHERE genre = ? AND ligne = ?').run(
      exportation.changeeDepuis,
      kind,
      row.id,
    );
}

/** Timesheets whose export is cancelled can leave anew. The software has their rows all the same. */
export function cancelExport(db: Db, rows: readonly Row<'presence_ft'>[]): void {
  const keep = db.prepare('INSERT OR REPLACE INTO _annule (ligne, start_time, valeurs) VALUES (?, ?, ?)');
  for (const row of rows.filter(({ export: state }) => state)) {
    if (hasLeft(db, 'presence_ft', row)) keep.run(row.id, row.start_time, JSON.stringify(row));
    mark(db, 'presence_ft', row, exportation.non);
  }
}

/** Asks for the removal of the hours of a period that have left, and of which a cancelled export left nothing to pay. */
export function requestRemovals(db: Db, start: string, end: string): number {
  const isGone = sql`${within('start_time', start, end)} AND ligne NOT IN (
    SELECT id FROM presence_ft WHERE statut = ${statutFt.comptee} OR export <> ${exportation.non})`;
  const { changes } = db.prepare(`UPDATE _annule SET demande = 1 WHERE ${isGone.text}`).run(...isGone.values);
  return Number(changes);
}

/** Where what is no longer there waits for the next export. */
const removals = { presence_histo: '_retrait', presence_ft: '_annule' } as const;

/** Deleted rows that are on their way. */
const removed = (db: Db, kind: Kind): Row<Kind>[] =>
  db
    .prepare(`SELECT valeurs FROM ${removals[kind]} WHERE demande = 1`)
    .all()
    .map(({ valeurs }) => JSON.parse(String(valeurs)) as Row<Kind>);

export const countWaiting = (db: Db, kind: Kind): number =>
  waiting(db, kind).length + removed(db, kind).length;

const stateBefore = (db: Db, kind: Kind, { id }: Row<Kind>): number => {
  const found = db.prepare('SELECT avant FROM _demande WHERE genre = ? AND ligne = ?').get(kind, id);
  return Number(found?.['avant'] ?? exportation.non);
};

/** Stops an export. The software still has what it got earlier and what was changed since. */
export function takeBack(db: Db, kind: Kind): void {
  for (const row of waiting(db, kind)) mark(db, kind, row, stateBefore(db, kind, row));
  db.prepare(`UPDATE ${removals[kind]} SET demande = NULL`).run();
}

/** Hands what was asked for to the accounting software, whose place the outbox takes. */
export function deliver(db: Db, outbox: Outbox, publicKey: string, kind: Kind): void {
  db.atomic(() => {
    // Hours whose approval was withdrawn on the way stay here.
    for (const row of waiting(db, kind))
      if ('approuve_cpe' in row && !row.approuve_cpe) mark(db, kind, row, stateBefore(db, kind, row));
    const rows = waiting(db, kind);
    outbox.send('partner', publicKey, { job: kind, rows, removed: removed(db, kind) });
    for (const row of rows) mark(db, kind, row, exportation.faite);
    db.prepare(`DELETE FROM ${removals[kind]} WHERE demande = 1`).run();
  });
}
