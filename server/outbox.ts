import type { DatabaseSync } from 'node:sqlite';
import { now } from './time.ts';

/** What would leave the building. */
export type Parcel = 'sms' | 'email' | 'push' | 'signature' | 'partner';

export interface Sent {
  id: number;
  date: string;
  kind: Parcel;
  recipient: string;
  content: unknown;
}

/** Keeps what a real back-end would send to people and partner services. */
export class Outbox {
  readonly #db: DatabaseSync;

  constructor(db: DatabaseSync) {
    this.#db = db;
    db.exec(
      'CREATE TABLE IF NOT EXISTS _outbox (id INTEGER PRIMARY KEY, date TEXT, kind TEXT, recipient TEXT, content TEXT)',
    );
  }

  send(kind: Parcel, recipient: string, content: unknown): void {
    this.#db
      .prepare('INSERT INTO _outbox (date, kind, recipient, content) VALUES (?, ?, ?, ?)')
      .run(now(), kind, recipient, JSON.stringify(content));
  }

  all(kind?: Parcel): Sent[] {
    const rows = this.#db
      .prepare('SELECT * FROM _outbox WHERE kind = ifnull(?, kind) ORDER BY id')
      .all(kind ?? null);
    return rows.map((row) => ({ ...row, content: JSON.parse(String(row['content'])) }) as Sent);
  }
}
