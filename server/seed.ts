import type { Row, TypeName } from '../domain/entities/index.ts';
import type { ClientName } from './accounts/clients.ts';
import type { Databases } from './databases.ts';
import { toColumns, type Db } from './db.ts';
import type { Demo, DemoFile } from './demo.ts';
import { typeNamed } from './entity-service/model.ts';
import { defaultsOf } from './folder.ts';
import type { Settings } from './settings.ts';
import { quote } from './sql.ts';

/** Fills a database with the demonstration data that it does not hold yet. */
export async function seed({ databases }: Databases, { demoSize }: Settings): Promise<void> {
  const files = (await defaultsOf<DemoFile>('demo')).sort((a, b) => a.value.firstKey - b.value.firstKey);
  for (const [client, db] of Object.entries(databases) as [ClientName, Db][]) {
    db.raw.exec('CREATE TABLE IF NOT EXISTS _demo (file TEXT PRIMARY KEY)');
    const done = new Set(
      db
        .prepare('SELECT file FROM _demo')
        .all()
        .map((row) => row['file']),
    );
    for (const { name, value } of files.filter((file) => !done.has(file.name))) {
      db.raw.exec('BEGIN');
      try {
        value.fill(demoOf(db, client, demoSize, value.firstKey));
        db.prepare('INSERT INTO _demo VALUES (?)').run(name);
        db.raw.exec('COMMIT');
      } catch (error) {
        db.raw.exec('ROLLBACK');
        throw new Error(`server/${name} (${client}): ${(error as Error).message}`, { cause: error });
      }
    }
  }
}

function demoOf(db: Db, client: ClientName, size: Demo['size'], firstKey: number): Demo {
  const random = generator(firstKey * 31 + client.length);
  const next = new Map<TypeName, number>();
  const hex = (length: number) =>
    Array.from({ length }, () => Math.floor(random() * 16).toString(16)).join('');
  const guid = () => `${hex(8)}-${hex(4)}-4${hex(3)}-a${hex(3)}-${hex(12)}`;
  return {
    client,
    size,
    random,
    guid,
    pick: (list) => list[Math.floor(random() * list.length)]!,
    all: db.all.bind(db),
    one: db.one.bind(db),
    add<T extends TypeName>(type: T, values: Partial<Row<T>>): Row<T> {
      const { key, numbered, fields } = typeNamed(type);
      const row: Record<string, unknown> = Object.fromEntries(
        [...fields.keys()].map((field) => [field, null]),
      );
      Object.assign(row, values);
      if (numbered && row[key[0]!] === null) {
        row[key[0]!] = next.get(type) ?? firstKey;
        next.set(type, (row[key[0]!] as number) + 1);
      } else if (key.length === 1) row[key[0]!] ??= guid();
      const columns = Object.values(toColumns(typeNamed(type), row));
      db.prepare(`INSERT INTO ${quote(type)} VALUES (${columns.map(() => '?').join()})`).run(...columns);
      return row as Row<T>;
    },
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
