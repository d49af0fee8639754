import type { Db } from './db.ts';

/** A setting of the client that stands in no entity type; `usual` until somebody changes it. */
export function reglage<T>(db: Db, name: string, usual: T): T {
  const row = db.prepare('SELECT value FROM _reglage WHERE name = ?').get(name);
  return row ? (JSON.parse(String(row['value'])) as T) : usual;
}

export function setReglage(db: Db, name: string, value: unknown): void {
  db.prepare('INSERT OR REPLACE INTO _reglage (name, value) VALUES (?, ?)').run(name, JSON.stringify(value));
}
