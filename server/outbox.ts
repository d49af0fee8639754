import { randomUUID } from 'node:crypto';
import type { DatabaseSync, SQLInputValue } from 'node:sqlite';
import type { Db } from './db.ts';
import { unattended } from './errors.ts';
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

/**
 * Keeps what a real back-end would send to people and partner services. What belongs to a save waits in the file of its
 * client, as part of that save, and goes over from there: a server that ends in between, or whose disk is full, loses no
 * letter that its rows call sent, and sends none twice.
 */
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
    if (!db.prepare("SELECT 1 FROM pragma_table_info('_outbox') WHERE name = 'parcel'").get())
      db.exec('ALTER TABLE _outbox ADD COLUMN parcel TEXT');
    db.exec('CREATE UNIQUE INDEX IF NOT EXISTS "_outbox/parcel" ON _outbox (parcel)');
    this.collect();
  }

  /** What a refused call would have sent never leaves: whoever tries again would send it twice. */
  send(kind: Parcel, recipient: string, content: unknown): void {
    this.sent++;
    const written = JSON.stringify(content, kind === 'email' ? inHeader : undefined);
    const parcel = [randomUUID(), now(), kind, recipient, written];
    const saving = this.#clients.find(({ raw }) => raw.isTransaction);
    if (!saving) return this.#keep(parcel);
    saving
      .prepare('INSERT INTO _envoi (parcel, date, kind, recipient, content) VALUES (?, ?, ?, ?, ?)')
      .run(...parcel);
    saving.afterCommit(() => this.collect());
  }

  /** Takes over what saves have left to send. What can't be taken now is there the next time. */
  collect(): void {
    for (const client of this.#clients) {
      unattended(() => {
        for (const { id, ...parcel } of client.prepare('SELECT * FROM _envoi ORDER BY id').all()) {
          this.#keep(Object.values(parcel));
          client.prepare('DELETE FROM _envoi WHERE id = ?').run(id!);
        }
      });
    }
  }

  #keep(parcel: SQLInputValue[]): void {
    this.#db
      .prepare(
        'INSERT OR IGNORE INTO _outbox (parcel, date, kind, recipient, content) VALUES (?, ?, ?, ?, ?)',
      )
      .run(...parcel);
  }

  all(kind?: Parcel): Sent[] {
    const rows = this.#db
      .prepare('SELECT * FROM _outbox WHERE kind = ifnull(?, kind) ORDER BY id')
      .all(kind ?? null);
    return rows.map((row) => ({ ...row, content: JSON.parse(String(row['content'])) }) as Sent);
  }
}
