import type { DatabaseSync } from 'node:sqlite';
import type { Row, TypeName } from '#domain/entities/index';
import type { Databases } from './databases.ts';
import type { Change, Db } from './db.ts';
import type { Outbox } from './outbox.ts';
import type { Session } from './session.ts';
import { join, quote, Sql, sql } from './sql.ts';
import { day } from './time.ts';

export { check } from './check.ts';
export { sql } from './sql.ts';
export { day, now } from './time.ts';

export interface Saved<T extends TypeName> extends Change<T> {
  readonly db: Db;
  /** Accounts and tokens, shared by all clients. */
  readonly common: DatabaseSync;
  readonly databases: Databases['databases'];
  readonly outbox: Outbox;
  /** Begins the links of letters. */
  readonly address: string;
  /** Who saved; nobody when the back-end itself did. */
  readonly user: Session | undefined;
  /** Undoes the whole save; the text is shown to the user, at the field when one is named. */
  readonly refuse: (message: string, field?: keyof Row<T> & string) => never;
}

export interface Asked {
  /** The named parameters of the query, as texts; read them with `check`. */
  readonly parameters: Readonly<Record<string, string | readonly string[]>>;
  readonly db: Db;
  readonly user: Session;
}

/** What others have written since the sender of a save has read it. */
export interface Meanwhile<T extends TypeName> {
  readonly db: Db;
  readonly outbox: Outbox;
  /** Their words: the key of the row, and the field as they have left it. */
  readonly rows: readonly Partial<Row<T>>[];
}

export interface Rules {
  /** What a saved row sets off, inside the same transaction, after all rows of the same save are written. */
  saved<T extends TypeName>(type: T, rule: (saved: Saved<T>) => void): void;
  /** Stores a row that queries give before it exists, as the shift of a model, once somebody changes it. */
  changing(type: TypeName, store: (db: Db, id: number) => void): void;
  /**
   * Nobody writes over the words of others unseen: she is asked first. The rule gives back those over which the save holds
   * nevertheless, and tells their authors.
   */
  holds<T extends TypeName>(type: T, rule: (meanwhile: Meanwhile<T>) => readonly Partial<Row<T>>[]): void;
  /**
   * Which rows a query of this resource gives: sql`…` is a condition on its table, a list holds rows made here,
   * nothing means every row.
   */
  asked<T extends TypeName>(resource: T, rule: (asked: Asked) => Sql | Partial<Row<T>>[] | undefined): void;
  asked(resource: string, rule: (asked: Asked) => Sql | undefined): void;
  /** A type whose rows are a SELECT over other types; nothing is stored in it. */
  view(type: TypeName, select: string): void;
}

/** Declares the rules of one area: the default export of a `.rules.ts` file. */
export const rules = (register: (on: Rules) => void) => register;

/** For `asked`: rows whose fields equal the parameters that are given, as `having({ personneId: 'personne_id' })`. */
export const having =
  (fields: Readonly<Record<string, string>>) =>
  ({ parameters }: Pick<Asked, 'parameters'>): Sql => {
    const given = Object.entries(parameters).flatMap(([name, value]) => {
      const found = Object.keys(fields).find((field) => field.toLowerCase() === name.toLowerCase());
      return found && value ? [sql`${new Sql(quote(fields[found]!))} IS ${value}`] : [];
    });
    return given.length ? join(given, ' AND ') : sql`TRUE`;
  };

/** For `saved`: a number that somebody enters stays within its bounds. One that stood there before may stay. */
export const bounded =
  <T extends TypeName>(field: keyof Row<T> & string, min: number, max = Infinity) =>
  ({ row, old, state, user, refuse }: Saved<T>): void => {
    const value = row[field] as number | null;
    if (!user || state === 'Deleted' || value === null || value === old?.[field]) return;
    if (value < min || value > max)
      refuse(max === Infinity ? `Au moins ${min}.` : `Une valeur de ${min} à ${max} est requise.`, field);
  };

/** For `saved`: two people may each move one end of a period; the second is told when nothing is left between them. */
export const ordered =
  <T extends TypeName>(first: keyof Row<T> & string, last: keyof Row<T> & string, text: string) =>
  ({ row, old, state, user, refuse }: Saved<T>): void => {
    const [start, end] = [row[first], row[last]] as [string | null, string | null];
    const isNew = start !== old?.[first] || end !== old?.[last];
    if (user && state !== 'Deleted' && isNew && start && end && end < start) refuse(text, last);
  };

/** The days from `start` to `end`, both whole; without one of them there is no limit on its side. */
export function within(field: string, start: string | null, end: string | null): Sql {
  const name = new Sql(field.split('.').map(quote).join('.'));
  const limits = [
    ...(start ? [sql`${name} >= ${day(0, start)}`] : []),
    ...(end ? [sql`${name} < ${day(1, end)}`] : []),
  ];
  return limits.length ? join(limits, ' AND ') : sql`TRUE`;
}
