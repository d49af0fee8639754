import { dossierOuvert, personnel, typePersonne } from '#domain/entities/codes';
import type { TypeName } from '#domain/entities/index';
import { rightsOf } from '#domain/rights/index';
import type { Grant, Holder } from '#domain/rights/model';
import { recordsOf } from '../accounts/access.ts';
import type { Db } from '../db.ts';
import { clients } from '../accounts/clients.ts';
import { childrenOf } from '../personnes/parents.ts';
import { isAdministrator, isParent, type Session } from '../session.ts';
import { join, quote, Sql, sql, type SqlValue } from '../sql.ts';
import { within } from '../rules.ts';
import { day } from '../time.ts';
import { elsewhere, type Home, homeOf, ofHome } from './home.ts';
import { typeNamed, type Type } from './model.ts';
import { sourceOf } from './read.ts';
import { fromColumns } from './values.ts';

type Rows = NonNullable<Grant['terms']['rows']>;
/** Days that a device may have been without a connection. */
const longestCut = 31;
/** Parents see these as groups; at a coordinating office each is somebody's home. */
const homes = ['milieu_familial', 'heure_ouverture'];
/** What tells employees and users from children and their contacts, in the table of persons itself and elsewhere. */
const kinds = {
  colleagues: sql`personne_type_id IN ${personnel}`,
  children: sql`ifnull(personne_type_id, 0) NOT IN ${personnel}`,
};
const colleagues = sql`(SELECT id FROM personne WHERE ${kinds.colleagues})`;
/** In other houses an employee's group stands where a provider's home does. */
const providersOf = ({ client }: Session): Sql =>
  clients[client].type === clients.bureau.type
    ? sql`(SELECT id FROM personne WHERE personne_type_id = ${typePersonne.employe} AND mf_id IS NOT NULL)`
    : sql`()`;
const others = sql`(SELECT id FROM personne WHERE ${kinds.children})`;
/** A brother has a file of his own. */
const contacts = sql`(SELECT id FROM personne WHERE ${kinds.children} AND personne_type_id IS NOT ${typePersonne.enfant})`;

/** What a user may read and change, by the rights that stand beside the entity model. */
export class Sight {
  readonly #db: Db;
  readonly #user: Session;
  readonly #holder: Holder;
  /** A provider's home daycare; none for everybody else. */
  readonly #home: Home | null;
  /** Parents have several records. */
  readonly #own: readonly string[];
  readonly #family: readonly string[];
  readonly #relatives: readonly string[];
  readonly #sources = new Map<Type, Sql>();

  constructor(db: Db, user: Session) {
    this.#db = db;
    this.#user = user;
    this.#home = homeOf(db, user);
    this.#holder = { isParent: isParent(user), isProvider: !!this.#home, roles: user.roles };
    this.#own = recordsOf(db, user.personneId);
    this.#family = this.#holder.isParent ? familyOf(db, user) : [];
    this.#relatives = withContacts(db, this.#family);
  }

  /** The rows of a type, or of some of its rows, that the user may read; what is hidden from her is empty. */
  narrow(type: Type, rows?: Sql): Sql {
    const known = rows ? undefined : this.#sources.get(type);
    if (known) return known;
    const { read, hidden = {} } = rightsOf[type.name as TypeName];
    const table = rows ?? new Sql(quote(type.name));
    const condition = this.#any(read, type);
    const columns = [...type.fields.keys()].map((field) => {
      const shown = hidden[field] ? this.#any(hidden[field], type) : sql`TRUE`;
      const name = new Sql(quote(field));
      return shown.text === 'TRUE' ? name : sql`CASE WHEN ${shown} THEN ${name} END AS ${name}`;
    });
    const isWhole = condition.text === 'TRUE' && columns.every(({ text }) => !text.startsWith('CASE'));
    const source = isWhole ? table : sql`(SELECT ${join(columns, ', ')} FROM ${table} WHERE ${condition})`;
    if (!rows) this.#sources.set(type, source);
    return source;
  }

  /** Whether she may read the row with this key. */
  includes(name: TypeName, key: string): boolean {
    const type = typeNamed(name);
    const { text, values } =
      sql`SELECT 1 FROM ${this.narrow(type)} WHERE ${new Sql(quote(type.key[0]!))} = ${key}`;
    return !!this.#db.prepare(text).get(...values);
  }

  /** A stored row as the user reads it; none when it isn't hers to read. */
  read(type: Type, row: Readonly<Record<string, SqlValue>>): Record<string, SqlValue> | undefined {
    const key = type.key.map((field) => sql`${new Sql(quote(field))} = ${row[field]}`);
    const { text, values } = sql`SELECT * FROM ${this.narrow(type)} WHERE ${join(key, ' AND ')}`;
    return this.#db.prepare(text).get(...values) as Record<string, SqlValue> | undefined;
  }

  /** The same of a row that may be gone by now. */
  look(type: Type, row: object): Record<string, SqlValue> | undefined {
    const { text, values } = sql`SELECT * FROM ${this.narrow(type, sourceOf(type, [row]))}`;
    return this.#db.prepare(text).get(...values) as Record<string, SqlValue> | undefined;
  }

  /** The grants by which the user may change a row as it stands in the database now. */
  grantsFor(type: Type, row: Readonly<Record<string, SqlValue>>): Grant[] {
    const held = rightsOf[type.name as TypeName].change.filter((grant) => grant.isHeldBy(this.#holder));
    return held.filter((grant) => this.isAbout(grant, type, row));
  }

  /** Whether a grant is for this row, whoever holds it; `isGone` when it no longer stands in its table. */
  isAbout(grant: Grant, type: Type, row: Readonly<Record<string, SqlValue>>, isGone = false): boolean {
    const condition = this.#rows(grant, type, false);
    if (condition.text === 'TRUE') return true;
    const key = type.key.map((field) => sql`${new Sql(quote(field))} = ${row[field]}`);
    const source = sourceOf(type, isGone ? [fromColumns(type, row)] : undefined);
    const { text, values } = sql`SELECT 1 FROM ${source} WHERE ${join(key, ' AND ')} AND ${condition}`;
    return !!this.#db.prepare(text).get(...values);
  }

  /** No role helps a provider with a child who is with somebody else. */
  elsewhere(type: Type, row: Readonly<Record<string, SqlValue>>): string | undefined {
    return this.#home ? elsewhere(this.#db, this.#home, type, row) : undefined;
  }

  /** Of the roles to which something is given, those that she lacks. */
  lacking({ terms: { to } }: Grant): readonly number[] {
    const lacked = typeof to === 'object' ? to.roles.filter((role) => !this.#user.roles.has(role)) : [];
    // The last one refines the others.
    return typeof to === 'object' && to.all ? lacked.slice(-1) : lacked;
  }

  #any(grants: readonly Grant[], type: Type): Sql {
    const conditions = grants
      .filter((grant) => grant.isHeldBy(this.#holder))
      .map((grant) => this.#rows(grant, type));
    if (!conditions.length) return sql`FALSE`;
    return conditions.find(({ text }) => text === 'TRUE') ?? sql`(${join(conditions, ' OR ')})`;
  }

  /** Which rows of the type a grant is about; for a provider, those of her home alone. */
  #rows(grant: Grant, type: Type, isRead = true): Sql {
    const rows = this.#rowsOf(grant, type);
    if (!this.#home || (grant.terms.to === 'everyone' && !homes.includes(type.name))) return rows;
    const own = ofHome(this.#home, type, { personal: about(type, this.#home.persons), isRead });
    return own ? sql`(${rows} AND ${own})` : sql`FALSE`;
  }

  #rowsOf({ terms: { rows, to, holding, lately } }: Grant, type: Type): Sql {
    // Administrators need not ask whom a row is about.
    if (rows !== 'own' && typeof to === 'object' && isAdministrator(this.#user)) return sql`TRUE`;
    const conditions = [
      ...(rows ? [this.#aboutThem(rows, type)] : []),
      ...(holding ? [sql`${new Sql(quote(holding[0]))} = ${holding[1]}`] : []),
      ...(lately ? [within(lately, day(-longestCut), day())] : []),
    ];
    if (!conditions.length) return sql`TRUE`;
    return conditions.length > 1 ? sql`(${join(conditions, ' AND ')})` : conditions[0]!;
  }

  #aboutThem(rows: Rows, type: Type): Sql {
    if (rows === 'shifts') return sql`(personne_id IS NULL OR ${this.#aboutThem('colleagues', type)})`;
    if (type.name === 'personne' && (rows === 'colleagues' || rows === 'children')) return kinds[rows];
    return about(type, this.#personsOf(rows)) ?? sql`FALSE`;
  }

  #personsOf(rows: Exclude<Rows, 'shifts'>): Sql | readonly string[] {
    const family = this.#family;
    const open = sql`(SELECT id FROM personne WHERE import_key LIKE ${`%${dossierOuvert}%`}${this.#holder.isParent ? sql` AND id IN ${family}` : sql``})`;
    return {
      own: this.#own,
      family,
      relatives: this.#relatives,
      children: others,
      colleagues,
      visited: providersOf(this.#user),
      open,
      openContacts: sql`(SELECT personne_liee_id FROM personne_lien WHERE personne_id IN ${open} AND personne_liee_id IN ${contacts})`,
    }[rows];
  }
}

/** A parent herself, and her children. */
const familyOf = (db: Db, { personneId, personneTypeId }: Session): readonly string[] => [
  ...recordsOf(db, personneId),
  ...childrenOf(db, personneId, personneTypeId),
];

/** These persons, and whoever is tied to them. */
const withContacts = (db: Db, persons: readonly string[]): readonly string[] => [
  ...persons,
  ...db
    .all('personne_lien', { personne_id: persons })
    .flatMap(({ personne_liee_id }) => personne_liee_id ?? []),
];

/** Tells of many persons whether their files and documents are for this user. */
export function acquaintance(db: Db, user: Session): (personneId: string) => boolean {
  const home = homeOf(db, user);
  if (!home && !isParent(user)) return () => true;
  const family = home?.persons ?? familyOf(db, user);
  return (personneId) => family.includes(personneId);
}

/** The same of one person. */
export const mayMeet = (db: Db, user: Session, personneId: string): boolean =>
  acquaintance(db, user)(personneId);

/** The same of a child: what is planned, signed or declared for children is not asked of anybody else. */
export const mayMeetChild = (db: Db, user: Session, personneId: string): boolean =>
  mayMeet(db, user, personneId) &&
  !!db.one('personne', { id: personneId, personne_type_id: typePersonne.enfant });

/** Tells of many persons whether the user may know who they are, by name and picture. */
export function recognition(db: Db, user: Session): (personneId: string) => boolean {
  const sight = new Sight(db, user);
  return (personneId) => sight.includes('personne', personneId);
}

/** Which rows of a type concern these persons, directly or through the row that they belong to; null when it is no personal type. */
export function about(type: Type, persons: readonly string[] | Sql, seen: readonly Type[] = []): Sql | null {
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
