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
    db.raw.exec('CREATE TABLE IF NOT EXISTS _demo (file TEXT PRIMARY KEY)');
    db.raw.exec('CREATE TABLE IF NOT EXISTS _demo_day (day TEXT PRIMARY KEY)');
    const remember = db.prepare('INSERT INTO _demo VALUES (?)');
    const done = new Set(
      db
        .prepare('SELECT file FROM _demo')
        .all()
        .map(({ file }) => file),
    );
    const isNewDay = db.prepare('INSERT OR IGNORE INTO _demo_day VALUES (?)').run(day()).changes > 0;
    for (const { name, value } of files) {
      const known = done.has(name);
      if (known && !(isNewDay && value.goOn)) continue;
      const demo = demoOf(db, client, demoSize, known ? null : value.firstKey);
      try {
        db.atomic(() => {
          if (known) value.goOn!(demo, db);
          else {
            value.fill(demo, db);
            remember.run(name);
          }
        });
      } catch (error) {
        throw new Error(`server/${name} (${client}): ${(error as Error).message}`, { cause: error });
      }
    }
    // Else a query may go through all rows of an installation to find one person's day.
    db.raw.exec('PRAGMA analysis_limit=400; ANALYZE');
  }
}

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
    insert: db.prepare(`INSERT INTO ${quote(name)} VALUES (${kinds.map(() => '?').join()})`),
  };
}

/** Mulberry32: small, quick, and the same everywhere for the same seed. */
function generator(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let t = Math.imul(state ^ (state >>> 15), state | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
}
