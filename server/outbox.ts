import type { DatabaseSync } from 'node:sqlite';
import type { Db } from './db.ts';
import { now } from './time.ts';

/** What would leave the building. */
type Parcel = 'sms' | 'email' | 'push' | 'signature' | 'partner';

interface Sent {
  id: number;
  date: string;
  kind: Parcel;
  recipient: string;
  content: unknown;
}

/** A line break in a name would begin another header of the letter, such as one more recipient. */
const inHeader = (field: string, value: unknown): unknown =>
  typeof value === 'string' && ['subject', 'replyTo'].includes(field)
    ? value.replace(/[\r\n]+/g, ' ')
    : value;

/** Keeps what a real back-end would send to people and partner services. */
export class Outbox {
  readonly #db: DatabaseSync;
  readonly #clients: readonly Db[];
  /** How much was sent since the start, also by calls that are still under way. */
  sent = 0;

  constructor(db: DatabaseSync, clients: readonly Db[] = []) {
    this.#db = db;
    this.#clients = clients;
    db.exec(
      'CREATE TABLE IF NOT EXISTS _outbox (id INTEGER PRIMARY KEY, date TEXT, kind TEXT, recipient TEXT, content TEXT)',
    );
  }

  /** What a refused call would have sent never leaves: whoever tries again would send it twice. */
  send(kind: Parcel, recipient: string, content: unknown): void {
    this.sent++;
    const values = [now(), kind, recipient, JSON.stringify(content, kind === 'email' ? inHeader : undefined)];
    const keep = () =>
      void this.#db
        .prepare('INSERT INTO _outbox (date, kind, recipient, content) VALUES (?, ?, ?, ?)')
        .run(...values);
    const saving = this.#clients.find(({ raw }) => raw.isTransaction);
    if (saving) saving.afterCommit(keep);
    else keep();
  }

  all(kind?: Parcel): Sent[] {
    const rows = this.#db
      .prepare('SELECT * FROM _outbox WHERE kind = ifnull(?, kind) ORDER BY id')
      .all(kind ?? null);
    return rows.map((row) => ({ ...row, content: JSON.parse(String(row['content'])) }) as Sent);
  }
}
