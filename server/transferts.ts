import { exportation } from '../domain/entities/codes.ts';
import type { Row } from '../domain/entities/index.ts';
import { sql } from './api.ts';
import type { Db } from './db.ts';
import type { Outbox } from './outbox.ts';
import { quote, Sql } from './sql.ts';

/** Presences and timesheets leave alike: requested first, exported once the software has them. */
const rowsOf = { presence_histo: 'imported', presence_ft: 'export' } as const;
type Kind = keyof typeof rowsOf;

const waiting = (db: Db, kind: Kind): Row<Kind>[] =>
  db.all(kind, sql`${new Sql(quote(rowsOf[kind]))} = ${exportation.demandee}`);

const mark = (db: Db, kind: Kind, rows: readonly Row<Kind>[], state: number): void => {
  for (const { id } of rows) db.save(kind, { id, [rowsOf[kind]]: state });
};

/** Asks for the export of the presences that a condition names; what has left already, unchanged, stays. */
export function requestPresences(db: Db, condition: Sql): void {
  const rows = db.all(
    'presence_histo',
    sql`${condition} AND ifnull(imported, ${exportation.non}) <> ${exportation.faite}`,
  );
  mark(db, 'presence_histo', rows, exportation.demandee);
}

export const countWaiting = (db: Db, kind: Kind): number => waiting(db, kind).length;

export const takeBack = (db: Db, kind: Kind): void => mark(db, kind, waiting(db, kind), exportation.non);

/** Hands what was asked for to the accounting software, whose place the outbox takes. */
export function deliver(db: Db, outbox: Outbox, publicKey: string, kind: Kind): void {
  db.atomic(() => {
    const rows = waiting(db, kind);
    outbox.send('partner', publicKey, { job: kind, rows });
    mark(db, kind, rows, exportation.faite);
  });
}
