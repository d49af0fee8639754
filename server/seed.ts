import type { StatementSync } from 'node:sqlite';
import type { Row, TypeName } from '#domain/entities/index';
import type { Kind } from '#domain/entities/model';
import type { ClientName } from './accounts/clients.ts';
import type { Databases } from './databases.ts';
import type { Db } from './db.ts';
import type { Demo, DemoFile } from './demo.ts';
import { typeNamed, type Type } from './entity-service/model.ts';
import { toColumn } from './entity-service/values.ts';
import { defaultsOf } from './folder.ts';
import type { Settings } from './settings.ts';
import { quote } from './sql.ts';
import { day } from './time.ts';

/** Fills the databases with the demonstration data that they do not hold yet, up to today. */
export async function seed({ databases }: Databases, { demoSize }: Settings): Promise<void> {
  const files = (await defaultsOf<DemoFile>('demo/*.ts')).sort((a, b) => a.value.firstKey - b.value.firstKey);
  for (const [client, db] of Object.entries(databases) as [ClientName, Db][]) {
    const done = filledRanges(db);
    const remember = db.prepare('INSERT INTO _demo_range VALUES (?)');
    db.raw.exec('CREATE TABLE IF NOT EXISTS _demo_day (day TEXT PRIMARY KEY)');
    const last = db.prepare('SELECT max(day) AS day FROM _demo_day').get()!['day'] as string | null;
    // All or nothing: a start that is broken off would leave today with half of its attendance.
    db.atomic(() => {
      db.prepare('INSERT OR IGNORE INTO _demo_day VALUES (?)').run(day());
      for (const { name, value } of files) {
        const { firstKey, fill, goOn } = value;
        const known = done.has(firstKey);
        if (known && !(goOn && last && last < day())) continue;
        const demo = demoOf(db, client, demoSize, known ? null : firstKey);
        try {
          if (known) goOn!(demo, db, last!);
          else {
            fill(demo, db);
            remember.run(firstKey);
          }
          db.settle();
        } catch (error) {
          throw new Error(`server/${name} (${client}): ${(error as Error).message}`, { cause: error });
        }
      }
    });
    // Else a query may go through all rows of an installation to find one person's day.
    db.raw.exec('PRAGMA analysis_limit=400; ANALYZE');
  }
}

/** The first keys of the files that have filled this database. */
function filledRanges(db: Db): ReadonlySet<unknown> {
  db.raw.exec('CREATE TABLE IF NOT EXISTS _demo_range (first_key INTEGER PRIMARY KEY)');
  if (db.raw.prepare("SELECT 1 FROM sqlite_schema WHERE name = '_demo'").get()) {
    const insert = db.raw.prepare('INSERT OR IGNORE INTO _demo_range VALUES (?)');
    for (const { file } of db.raw.prepare('SELECT file FROM _demo').all()) {
      const firstKey = formerNames.get(String(file));
      if (firstKey) insert.run(firstKey);
    }
    db.raw.exec('DROP TABLE _demo');
  }
  return new Set(
    db.raw
      .prepare('SELECT first_key FROM _demo_range')
      .all()
      .map((row) => row['first_key']),
  );
}

/** Earlier versions remembered the names of the files, as they were then. */
export const formerNames: ReadonlyMap<string, number> = new Map(
  `listes 1, installations 100, personnel 1000, milieux 5000, enfants 10000, remplacements 25000, horaires 30000,
  feuillesTemps 40000, sondages 45000, presences 100000, parents 200000, doorParents 200000, departs 250000,
  contacts 270000, alertes 300000, visites 400000, dossiers 410000, signatures 415000, suivis 420000, equipe 430000,
  soutien 440000, tableaux 450000, evenements 460000, courriels 470000, portes 515000, acces 520000, employes 530000,
  television 600000, images 610000, horairesEnfants 620000, ecarts 622000, integrations 624000, utilisateurs 626000,
  educatricesRequises 630000, affectations 640000, deplacements 645000`
    .split(/,\s+/)
    .map((entry) => entry.split(' '))
    .map(([name, firstKey]) => [`demo/${name}.ts`, Number(firstKey)]),
);

/** Without a first key, rows take the next numbers that are free. */
function demoOf(db: Db, client: ClientName, size: Demo['size'], firstKey: number | null): Demo {
  const random = generator((firstKey ?? Date.parse(day())) * 31 + client.length);
  const next = new Map<TypeName, number>();
  const hex = (length: number) =>
    Array.from({ length }, () => Math.floor(random() * 16).toString(16)).join('');
  const guid = () => `${hex(8)}-${hex(4)}-4${hex(3)}-a${hex(3)}-${hex(12)}`;
  const plans = new Map<TypeName, Plan>();
  const planOf = (type: TypeName): Plan => {
    let plan = plans.get(type);
    if (!plan) plans.set(type, (plan = planFor(db, type)));
    return plan;
  };
  return {
    client,
    size,
    random,
    guid,
    pick: (list) => list[Math.floor(random() * list.length)]!,
    all: db.all.bind(db),
    one: db.one.bind(db),
    prepare: db.prepare.bind(db),
    add<T extends TypeName>(type: T, values: Partial<Row<T>>): Row<T> {
      const { key, numbered, blank, kinds, insert } = planOf(type);
      const row: Record<string, unknown> = { ...blank, ...values };
      if (numbered && row[key[0]!] === null) {
        row[key[0]!] = next.get(type) ?? firstKey ?? db.nextKey(type);
        next.set(type, (row[key[0]!] as number) + 1);
      } else if (key.length === 1) row[key[0]!] ??= guid();
      insert.run(
        ...kinds.map(([field, kind]) => {
          const value = toColumn(kind, row[field] ?? null);
          if (value === undefined) throw new Error(`${type}.${field}: ${String(row[field])}`);
          return value;
        }),
      );
      return row as Row<T>;
    },
  };
}

/** What every row of a type needs, worked out once: a large demonstration has hundreds of thousands. */
interface Plan extends Pick<Type, 'key' | 'numbered'> {
  readonly blank: object;
  readonly kinds: readonly (readonly [field: string, kind: Kind])[];
  readonly insert: StatementSync;
}

function planFor(db: Db, name: TypeName): Plan {
  const { key, numbered, fields } = typeNamed(name);
  const kinds = [...fields];
  return {
    key,
    numbered,
    kinds,
    blank: Object.fromEntries(kinds.map(([field]) => [field, null])),
    // A kept database has the columns of later versions behind the others.
    insert: db.prepare(
      `INSERT INTO ${quote(name)} (${kinds.map(([field]) => quote(field)).join()}) VALUES (${kinds.map(() => '?').join()})`,
    ),
  };
}

/** Mulberry32: small, quick, and the same everywhere for the same seed. */
export function generator(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let t = Math.imul(state ^ (state >>> 15), state | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
}
