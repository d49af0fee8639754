import type { Db } from './db.ts';
import { day } from './time.ts';

/** Runs what is due once a day, and tells it the earlier day on which it last ran, if it ever did. */
export function daily(db: Db, what: string, duty: (last: string | null) => void): void {
  const isFirstToday = db
    .prepare('INSERT OR IGNORE INTO _done (what, date) VALUES (?, ?)')
    .run(what, day()).changes;
  if (!isFirstToday) return;
  const row = db.prepare('SELECT max(date) AS last FROM _done WHERE what = ? AND date < ?').get(what, day());
  duty(row!['last'] as string | null);
}
