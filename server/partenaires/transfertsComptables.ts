import { exportation } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { sql } from '../api.ts';
import type { Db } from '../db.ts';
import type { Outbox } from '../outbox.ts';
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
    keep.run(kind, row.id!, state);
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
}

export const countWaiting = (db: Db, kind: Kind): number => waiting(db, kind).length;

/** Stops an export. The software still has what it got earlier and what was changed since. */
export function takeBack(db: Db, kind: Kind): void {
  const before = db.prepare('SELECT avant FROM _demande WHERE genre = ? AND ligne = ?');
  for (const row of waiting(db, kind)) {
    mark(db, kind, row, Number(before.get(kind, row.id!)?.['avant'] ?? exportation.non));
  }
}

/** Hands what was asked for to the accounting software, whose place the outbox takes. */
export function deliver(db: Db, outbox: Outbox, publicKey: string, kind: Kind): void {
  db.atomic(() => {
    const rows = waiting(db, kind);
    outbox.send('partner', publicKey, { job: kind, rows });
    for (const row of rows) mark(db, kind, row, exportation.faite);
  });
}
