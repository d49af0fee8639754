import { exportation } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { sql } from '../api.ts';
import type { Change, Db } from '../db.ts';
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
    if (isKnown && champs.some((champ) => row[champ] !== old![champ]))
      mark(db, 'presence_histo', row, exportation.changeeDepuis);
  } else if (state === 'Deleted' && hasLeft(db, row)) {
    db.prepare(
      'INSERT INTO _retrait (ligne, personne_id, installation_id, start_time, valeurs) VALUES (?, ?, ?, ?, ?)',
    ).run(row.id, row.personne_id, row.installation_id, row.start_time, JSON.stringify(row));
  }
}

function hasLeft(db: Db, row: Row<'presence_histo'>): boolean {
  const state = stateOf('presence_histo', row);
  return (
    (state === exportation.demandee ? stateBefore(db, 'presence_histo', row) : state) !== exportation.non
  );
}

/** Deleted days that are on their way. */
const removed = (db: Db, kind: Kind): Row<'presence_histo'>[] =>
  kind === 'presence_histo'
    ? db
        .prepare('SELECT valeurs FROM _retrait WHERE demande = 1')
        .all()
        .map(({ valeurs }) => JSON.parse(String(valeurs)) as Row<'presence_histo'>)
    : [];

export const countWaiting = (db: Db, kind: Kind): number =>
  waiting(db, kind).length + removed(db, kind).length;

const stateBefore = (db: Db, kind: Kind, { id }: Row<Kind>): number => {
  const found = db.prepare('SELECT avant FROM _demande WHERE genre = ? AND ligne = ?').get(kind, id);
  return Number(found?.['avant'] ?? exportation.non);
};

/** Stops an export. The software still has what it got earlier and what was changed since. */
export function takeBack(db: Db, kind: Kind, rows = waiting(db, kind)): void {
  for (const row of rows) mark(db, kind, row, stateBefore(db, kind, row));
  if (kind === 'presence_histo') db.prepare('UPDATE _retrait SET demande = NULL').run();
}

/** Hands what was asked for to the accounting software, whose place the outbox takes. */
export function deliver(db: Db, outbox: Outbox, publicKey: string, kind: Kind): void {
  db.atomic(() => {
    // Hours whose approval was withdrawn on the way stay here.
    const refused = waiting(db, kind).filter((row) => 'approuve_cpe' in row && !row.approuve_cpe);
    if (refused.length) takeBack(db, kind, refused);
    const rows = waiting(db, kind);
    outbox.send('partner', publicKey, { job: kind, rows, removed: removed(db, kind) });
    for (const row of rows) mark(db, kind, row, exportation.faite);
    if (kind === 'presence_histo') db.prepare('DELETE FROM _retrait WHERE demande = 1').run();
  });
}
