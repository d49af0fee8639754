import type { Db } from '../db.ts';
import { isParent, type Session } from '../session.ts';
import { quote, Sql, sql, type SqlValue } from '../sql.ts';
import { typeNamed, type Type } from './model.ts';

/** Whose documents everybody may see, such as the client's logo. */
const nobody = '-1';

/** Parents see and change what concerns their own family; everybody else works with all rows of the client. */
export class Sight {
  readonly #db: Db;
  /** None for whoever sees everything. */
  readonly #family: readonly string[] | null;

  constructor(db: Db, user: Session) {
    this.#db = db;
    this.#family = familyOf(db, user);
  }

  /** The rows of a type, or of some of its rows, that the user may see. */
  narrow(type: Type, rows: Sql = new Sql(quote(type.name))): Sql {
    const shared = type.name === 'documents' ? [nobody] : [];
    const condition = this.#family && about(type, [...this.#family, ...shared]);
    return condition ? sql`(SELECT * FROM ${rows} WHERE ${condition})` : rows;
  }

  /** Whether the user may change a row that stands in the database; lists that concern nobody are not a parent's to change. */
  mayChange(type: Type, row: Readonly<Record<string, SqlValue>>): boolean {
    if (!this.#family) return true;
    const personal = about(type, this.#family);
    if (!personal) return false;
    // Ties tell who is of the family: a parent makes none with anybody else.
    const condition =
      type.name === 'personne_lien' ? sql`${personal} AND personne_liee_id IN ${this.#family}` : personal;
    const key = type.key.map((field) => sql` AND ${new Sql(quote(field))} = ${row[field]}`);
    const { text, values } = key.reduce(
      (done, part) => sql`${done}${part}`,
      sql`SELECT 1 FROM ${new Sql(quote(type.name))} WHERE ${condition}`,
    );
    return !!this.#db.prepare(text).get(...values);
  }
}

/** A parent herself, her children, and whoever is tied to them; none for whoever works with everybody. */
function familyOf(db: Db, user: Session): readonly string[] | null {
  if (!isParent(user)) return null;
  const { personneId } = user;
  const children = sql`SELECT personne_id FROM personne_lien WHERE personne_liee_id = ${personneId}`;
  const members = db.all(
    'personne',
    sql`id IN (${children}) OR id IN (SELECT personne_liee_id FROM personne_lien WHERE personne_id IN (${children}))`,
  );
  return [personneId, ...members.map(({ id }) => id!)];
}

/** Tells of many persons whether their files, pictures and documents are for this user. */
export function acquaintance(db: Db, user: Session): (personneId: string) => boolean {
  const family = familyOf(db, user);
  return (personneId) => !family || family.includes(personneId);
}

/** The same of one person. */
export const mayMeet = (db: Db, user: Session, personneId: string): boolean =>
  acquaintance(db, user)(personneId);

/** Which rows of a type concern these persons, directly or through the row that they belong to; null when it is no personal type. */
export function about(type: Type, persons: readonly string[], seen: readonly Type[] = []): Sql | null {
  const person = typeNamed('personne');
  const tie = [...type.relations.values()].find(({ to, owned }) => owned && to === person);
  const field = type === person ? 'id' : type.fields.has('personne_id') ? 'personne_id' : tie?.from;
  if (field) return sql`${new Sql(quote(field))} IN ${persons}`;
  const owners = [...type.relations.values()].filter(({ owned }) => owned);
  for (const [reference, owner] of new Map([
    ...type.references,
    ...owners.map(({ from, to }) => [from, to] as const),
  ])) {
    const condition = seen.includes(owner) ? null : about(owner, persons, [...seen, type]);
    if (!condition) continue;
    const key = new Sql(quote(owner.key[0]!));
    return sql`${new Sql(quote(reference))} IN (SELECT ${key} FROM ${new Sql(quote(owner.name))} WHERE ${condition})`;
  }
  return null;
}
