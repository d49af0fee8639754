import type { Row, TypeName } from '#domain/entities/index';
import type { Db } from './db.ts';
import type { ClientName } from './accounts/clients.ts';

export { at, day, monday, now } from './time.ts';

export interface Demo {
  /** Whose database is being filled: the childcare centre, the school service or the coordinating office. */
  readonly client: ClientName;
  readonly size: 'small' | 'large';
  /** Adds a row. Without a key it gets the next number of the file's range, or a GUID that is the same every time. */
  add<T extends TypeName>(type: T, row: Partial<Row<T>>): Row<T>;
  /** Between 0 and 1, the same sequence at every start. */
  random(): number;
  pick<T>(list: readonly T[]): T;
  guid(): string;
  /** Reads what files with smaller keys have added. */
  readonly all: Db['all'];
  readonly one: Db['one'];
  readonly prepare: Db['prepare'];
}

export interface DemoFile {
  readonly firstKey: number;
  readonly fill: Fill;
  readonly goOn?: GoOn;
}

/** The database itself is for what is no entity, such as the links with partner services. */
type Fill = (demo: Demo, db: Db) => void;

/** Brings a kept database up to today; `last` is the earlier day on which it was last opened. */
type GoOn = (demo: Demo, db: Db, last: string) => void;

/**
 * Declares demonstration data of one area: the default export of a file in `demo/`. Files run in the order of
 * their first key, once for each client; none changes the rows of another, nor what people have entered since. Kept
 * databases know a file by its first key, whatever its name: no two share one, and it stays as it is.
 */
export const demo = (firstKey: number, fill: Fill, goOn?: GoOn): DemoFile => ({
  firstKey,
  fill,
  goOn,
});
