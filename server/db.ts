import { randomUUID } from 'node:crypto';
import { DatabaseSync, type StatementSync } from 'node:sqlite';
import type { Row, TypeName } from '#domain/entities/index';
import { typeNamed, types, type Type } from './entity-service/model.ts';
import { addTextFunctions } from './entity-service/text.ts';
import { columnTypes, fromColumns, toColumn } from './entity-service/values.ts';
import { refuse, unattended } from './errors.ts';
import { day } from './time.ts';
import type { Session } from './session.ts';
import { quote, Sql, type SqlValue } from './sql.ts';

/** Field values that all hold (a list: any of them), or a condition written as sql`…`. */
type Where<T extends TypeName> = { readonly [F in keyof Row<T>]?: Row<T>[F] | readonly Row<T>[F][] } | Sql;

export type State = 'Added' | 'Modified' | 'Deleted';

/** One saved row: as it stands now (as it stood, when deleted) and what it was before. */
export interface Change<T extends TypeName = TypeName> {
  readonly type: T;
  readonly state: State;
  readonly row: Row<T>;
  readonly old: Row<T> | null;
}
type Columns = Record<string, SqlValue>;

/** The rows of one client. Everything that is saved passes here, so that rules and hubs hear of it. */
export class Db {
  readonly raw: DatabaseSync;
  /** Types whose rows a rule makes from others. */
  readonly computed = new Set<string>();
  /** Runs before a row that a client has is changed: queries give some rows before they are stored. */
  beforeChange: (type: TypeName, key: SqlValue) => void = () => undefined;
  /** Of what others have written meanwhile, that over which a save holds. */
  heldOver: (type: TypeName, rows: readonly object[]) => readonly object[] = () => [];
  /** Runs for every change, before the commit; what it refuses undoes the whole call. */
  onChange: (change: Change, user: Session | undefined) => void = () => undefined;
  /** Runs before a commit with all of its changes; what it gives back runs after it. */
  onSave: (changes: readonly Change[], user: Session | undefined) => () => void = () => () => undefined;

  /** What the last call has to tell its caller beside the answer: something that she may not have expected. */
  readonly notices = new Set<string>();

  readonly #statements = new Map<string, StatementSync>();
  #changes: Change[] = [];
  #settled = 0;
  #user: Session | undefined;
  #waiting: (() => void)[] = [];

  constructor(file: string) {
    this.raw = openDatabase(file);
    addTextFunctions(this.raw);
    createTables(this.raw);
  }

  one<T extends TypeName>(type: T, where: Where<T>): Row<T> | undefined {
    return this.all(type, where)[0];
  }

  all<T extends TypeName>(type: T, where: Where<T> = {}): Row<T>[] {
    const condition = where instanceof Sql ? where : conditionOf(typeNamed(type), where);
    const text = `SELECT * FROM ${quote(type)} ${condition.text && `WHERE ${condition.text}`}`;
    const rows = this.prepare(text).all(...condition.values) as Columns[];
    return rows.map((row) => fromColumns(typeNamed(type), row) as Row<T>);
  }

  /** Adds the row, or changes the given fields of the row that has its key. A missing key is made here. */
  save<T extends TypeName>(type: T, values: Partial<Row<T>>): Row<T> {
    const model = typeNamed(type);
    const row = toColumns(model, values);
    const old = this.byKey(type, row);
    if (!old && this.raw.isTransaction && this.#user && this.isNobodys(model, row)) {
      refuse("Cet enregistrement n'existe pas.");
    }
    return this.write(type, old ? 'Modified' : 'Added', row)!.row;
  }

  /**
   * Whether a row goes by a number that was never given. New rows are numbered on from the highest one: a caller who
   * names the last of all numbers would leave none for the others.
   */
  isNobodys({ name, key, numbered, references }: Type, row: Columns): boolean {
    const [field] = key as [string];
    // Some rows share the number of another one.
    const owner = references.get(field)?.name ?? name;
    return numbered && Number(row[field] ?? 0) >= this.nextKey(owner as TypeName);
  }

  /** Removes every row that fits and says how many there were. */
  remove<T extends TypeName>(type: T, where: Where<T>): number {
    const rows = this.all(type, where);
    const model = typeNamed(type);
    for (const row of rows) this.write(type, 'Deleted', toColumns(model, row));
    return rows.length;
  }

  /** All or nothing: rules run at its end, hubs tell the others after it. Never wait for anything inside. */
  atomic<R>(work: () => R, user?: Session): R {
    if (this.raw.isTransaction) return work();
    this.raw.exec('BEGIN IMMEDIATE');
    this.#changes = [];
    this.notices.clear();
    this.#settled = 0;
    this.#user = user;
    const waiting: (() => void)[] = (this.#waiting = []);
    let result: R;
    let afterwards: () => void;
    try {
      result = work();
      this.settle();
      afterwards = this.onSave(this.#changes, user);
      this.raw.exec('COMMIT');
    } catch (error) {
      if (this.raw.isTransaction) this.raw.exec('ROLLBACK');
      throw error;
    }
    // It stands by now, whatever becomes of these.
    for (const work of [...waiting, afterwards]) unattended(work);
    return result;
  }

  /** For what cannot be undone: it happens once all that is being saved now stands, and never when it is refused. */
  afterCommit(work: () => void): void {
    if (this.raw.isTransaction) this.#waiting.push(work);
    else work();
  }

  /** What is being saved now, so far. */
  get changes(): readonly Change[] {
    return this.#changes;
  }

  /** Runs the rules of what was saved so far, and of what these rules save. */
  settle(): void {
    while (this.#settled < this.#changes.length) {
      if (this.#settled > 1_000_000) throw new Error('Rules that set off one another without end');
      this.onChange(this.#changes[this.#settled++]!, this.#user);
    }
  }

  byKey<T extends TypeName>(type: T, row: Columns): Row<T> | undefined {
    const found = this.columnsByKey(typeNamed(type), row);
    return found && (fromColumns(typeNamed(type), found) as Row<T>);
  }

  columnsByKey({ name, key }: Type, row: Columns): Columns | undefined {
    if (key.some((field) => (row[field] ?? null) === null)) return undefined;
    const text = `SELECT * FROM ${quote(name)} WHERE ${key.map((field) => `${quote(field)}=?`).join(' AND ')}`;
    return this.prepare(text).get(...key.map((field) => row[field]!)) as Columns | undefined;
  }

  /** Writes one row given in the form of its columns; undefined when there is no such row to change or delete. */
  write<T extends TypeName>(type: T, state: State, row: Columns): Change<T> | undefined {
    return this.atomic(() => {
      const { key } = typeNamed(type);
      const old = state === 'Added' ? null : this.byKey(type, row);
      if (old === undefined) return undefined;
      const at = key.map((field) => `${quote(field)}=?`).join(' AND ');
      if (state === 'Added') {
        this.#giveKey(type, row);
        const fields = Object.keys(row);
        this.prepare(
          `INSERT INTO ${quote(type)} (${fields.map(quote).join()}) VALUES (${fields.map(() => '?').join()})`,
        ).run(...Object.values(row));
      } else if (state === 'Modified') {
        const fields = Object.keys(row).filter((field) => !key.includes(field));
        if (fields.length) {
          this.prepare(
            `UPDATE ${quote(type)} SET ${fields.map((field) => `${quote(field)}=?`).join()} WHERE ${at}`,
          ).run(...fields.map((field) => row[field]!), ...key.map((field) => row[field]!));
        }
      } else {
        this.prepare(`DELETE FROM ${quote(type)} WHERE ${at}`).run(...key.map((field) => row[field]!));
      }
      const change: Change<T> = {
        type,
        state,
        old,
        row: state === 'Deleted' ? old! : this.byKey(type, row)!,
      };
      this.#changes.push(change);
      return change;
    });
  }

  /** The next number for a row of a type. */
  nextKey(type: TypeName): number {
    const last = this.prepare('SELECT seq FROM sqlite_sequence WHERE name=?').get(type) as
      { seq: number } | undefined;
    return Math.max(last?.seq ?? 0, 0) + 1;
  }

  #giveKey(type: TypeName, row: Columns) {
    const { key, numbered } = typeNamed(type);
    if (numbered) row[key[0]!] ??= this.nextKey(type);
    else if (key.length === 1) row[key[0]!] ??= randomUUID();
  }

  prepare(text: string): StatementSync {
    let statement = this.#statements.get(text);
    if (!statement) this.#statements.set(text, (statement = this.raw.prepare(text)));
    return statement;
  }

  close(): void {
    this.#statements.clear();
    this.raw.close();
  }
}

/**
 * Nobody asks any more for the answers to saves of last week, for yesterday's messages, for the shifts of who has left last
 * week, or how a timesheet was copied that has long been paid.
 */
export function forgetAnswers(db: Db): void {
  db.prepare('DELETE FROM _saved WHERE date < ?').run(day(-7));
  db.prepare('DELETE FROM _presence_refresh WHERE date < ?').run(day());
  db.prepare('DELETE FROM _declaration WHERE date < ?').run(day());
  db.prepare('DELETE FROM _quitte WHERE date < ?').run(day(-7));
  db.prepare('DELETE FROM _jour_copie WHERE date < ?').run(day(-100));
}

export function openDatabase(file: string): DatabaseSync {
  const db = new DatabaseSync(file);
  db.exec('PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL; PRAGMA busy_timeout=5000');
  return db;
}

/** Makes what is missing, so that a database written by an earlier version keeps working. */
function createTables(db: DatabaseSync) {
  const known = new Map<string, Set<string>>();
  const columns = db.prepare(
    `SELECT m.name "table", c.name "column" FROM sqlite_schema m, pragma_table_info(m.name) c WHERE m.type='table'`,
  );
  for (const { table, column } of columns.all() as { table: string; column: string }[]) {
    known.set(table, (known.get(table) ?? new Set()).add(column));
  }
  db.exec(`BEGIN;
    CREATE TABLE IF NOT EXISTS _saved (tag TEXT PRIMARY KEY, date TEXT, answer TEXT);
    CREATE TABLE IF NOT EXISTS _file (id INTEGER PRIMARY KEY AUTOINCREMENT, owner TEXT, owner_id TEXT, name TEXT, content BLOB);
    CREATE TABLE IF NOT EXISTS _envoi (id INTEGER PRIMARY KEY, parcel TEXT, date TEXT, kind TEXT, recipient TEXT, content TEXT);
    CREATE TABLE IF NOT EXISTS _declaration (cle TEXT PRIMARY KEY, personne_id TEXT, repondant_id TEXT, date TEXT) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS _stay (record INTEGER PRIMARY KEY, debut INTEGER);
    CREATE TABLE IF NOT EXISTS _closed_day (personne_id TEXT, date TEXT, PRIMARY KEY (personne_id, date)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS _remplacement (debut INTEGER PRIMARY KEY, horaire INTEGER);
    CREATE TABLE IF NOT EXISTS _absence (personne_id TEXT, service_id INTEGER, date TEXT, horaire TEXT);
    CREATE TABLE IF NOT EXISTS _gone (type TEXT, key, name TEXT, PRIMARY KEY (type, key)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS _done (what TEXT, date TEXT, PRIMARY KEY (what, date)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS _rappel (rappel_id INTEGER, personne_id TEXT, echeance TEXT, envoi TEXT, PRIMARY KEY (rappel_id, personne_id, echeance)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS _attendu (destinataire INTEGER PRIMARY KEY);
    CREATE TABLE IF NOT EXISTS _question (message INTEGER, rappel_id INTEGER, enfant TEXT, place TEXT, PRIMARY KEY (message, enfant)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS _analyse (installation_id INTEGER PRIMARY KEY, content TEXT);
    CREATE TABLE IF NOT EXISTS _hophop (personne_id TEXT PRIMARY KEY);
    CREATE TABLE IF NOT EXISTS _ecran (register_id TEXT PRIMARY KEY, secret TEXT);
    CREATE TABLE IF NOT EXISTS _lien (service TEXT, site INTEGER, contenu TEXT, PRIMARY KEY (service, site));
    CREATE TABLE IF NOT EXISTS _exportation (id INTEGER PRIMARY KEY AUTOINCREMENT, destination INTEGER, date TEXT, nom TEXT, type TEXT, erreur TEXT, donnees TEXT);
    CREATE TABLE IF NOT EXISTS _demande (genre TEXT, ligne INTEGER, avant INTEGER, PRIMARY KEY (genre, ligne)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS _jour_copie (personne_id TEXT, source TEXT, date TEXT, copies TEXT, modeles TEXT, PRIMARY KEY (personne_id, source, date)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS _quitte (horaire INTEGER PRIMARY KEY, personne_id TEXT, date TEXT);
    CREATE TABLE IF NOT EXISTS _paye (ligne INTEGER PRIMARY KEY, valeurs TEXT);
    CREATE TABLE IF NOT EXISTS _paie (id INTEGER PRIMARY KEY AUTOINCREMENT, debut TEXT, fin TEXT, date TEXT, par TEXT, lignes TEXT);
    CREATE TABLE IF NOT EXISTS _rendu (personne_id TEXT, date TEXT, valeurs TEXT, PRIMARY KEY (personne_id, date)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS _retrait (ligne INTEGER PRIMARY KEY, personne_id TEXT, installation_id INTEGER, start_time TEXT, valeurs TEXT, demande INTEGER);
    CREATE TABLE IF NOT EXISTS _annule (ligne INTEGER PRIMARY KEY, start_time TEXT, valeurs TEXT, demande INTEGER);
    CREATE TABLE IF NOT EXISTS _reponse (ligne INTEGER PRIMARY KEY, par TEXT);
    CREATE TABLE IF NOT EXISTS _cloture (personne_id TEXT PRIMARY KEY, date TEXT) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS _place05 (id INTEGER PRIMARY KEY AUTOINCREMENT, numero TEXT UNIQUE, personne_id TEXT, contenu TEXT);
    CREATE TABLE IF NOT EXISTS _presence_refresh (id INTEGER PRIMARY KEY AUTOINCREMENT, date TEXT, message TEXT)`);
  for (const type of types.values()) {
    const present = known.get(type.name);
    if (!present) db.exec(tableOf(type));
    for (const [field, kind] of type.fields) {
      if (present && !present.has(field)) {
        db.exec(`ALTER TABLE ${quote(type.name)} ADD COLUMN ${quote(field)} ${columnTypes[kind]}`);
      }
    }
  }
  for (const type of types.values()) {
    for (const relation of type.relations.values()) {
      const [table, field] = relation.owned
        ? [type.name, relation.from]
        : [relation.to.name, relation.target];
      db.exec(
        `CREATE INDEX IF NOT EXISTS ${quote(`${table}/${field}`)} ON ${quote(table)} (${quote(field)})`,
      );
    }
  }
  for (const [type, field] of Object.entries(days)) {
    db.exec(`CREATE INDEX IF NOT EXISTS ${quote(`${type}/${field}`)} ON ${quote(type)} (${quote(field)})`);
  }
  // One person's days of a period: sheets and reports ask for those of hundreds.
  db.exec(
    'CREATE INDEX IF NOT EXISTS "presence_histo/personne_id/start_time" ON presence_histo (personne_id, start_time)',
  );
  // Earlier versions remembered by its hours alone what had been copied into a timesheet: without it, what its employee
  // has taken out since would come back.
  if (known.has('_heures_copiees'))
    db.exec(`INSERT OR IGNORE INTO _jour_copie
      SELECT personne_id, 'horaire', date, json_group_object(heures, json_object(
        'debut', '2000-01-01T' || substr(heures, 1, 5), 'fin', '2000-01-01T' || substr(heures, 7))), NULL
      FROM _heures_copiees WHERE heures <> '' GROUP BY personne_id, date;
      DROP TABLE _heures_copiees; DROP TABLE IF EXISTS _copie`);
  db.exec('COMMIT');
}

/** What grows with each day, by the field in which screens ask for a day or a week: else they would read years. */
export const days: { readonly [N in TypeName]?: keyof Row<N> & string } = {
  acces_porte: 'date',
  horaire: 'start_time',
  journal: 'date_journal',
  presence_debuts: 'date',
  presence_depart_personne: 'pickup_time',
  presence_fins: 'date',
  presence_ft: 'start_time',
  presence_histo: 'start_time',
  presence_lieu: 'date',
};

function tableOf(type: Type): string {
  const columns = [...type.fields].map(
    ([field, kind]) =>
      `${quote(field)} ${columnTypes[kind]}${type.numbered && field === type.key[0] ? ' PRIMARY KEY AUTOINCREMENT' : ''}`,
  );
  if (!type.numbered) columns.push(`PRIMARY KEY (${type.key.map(quote).join()})`);
  return `CREATE TABLE ${quote(type.name)} (${columns.join()})`;
}

function conditionOf(type: Type, where: object): Sql {
  const values: SqlValue[] = [];
  const stored = (field: string, value: unknown) => toColumns(type, { [field]: value ?? null })[field]!;
  const parts = Object.entries(where).map(([field, value]) => {
    if (!Array.isArray(value)) {
      values.push(stored(field, value));
      return `${quote(field)} IS ?`;
    }
    values.push(JSON.stringify(value.map((item) => stored(field, item))));
    return `${quote(field)} IN (SELECT value FROM json_each(?))`;
  });
  return new Sql(parts.join(' AND '), values);
}

/** Values as rules and endpoints hold them, in the form of their columns. */
export function toColumns(type: Type, values: object): Columns {
  const row: Columns = {};
  for (const [field, value] of Object.entries(values)) {
    const kind = type.fields.get(field);
    if (!kind || value === undefined) continue;
    const stored = toColumn(kind, value);
    row[field] = stored === undefined ? refuse(`${type.name}.${field} : valeur invalide.`) : stored;
  }
  return row;
}
