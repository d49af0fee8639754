import type { FastifyReply, FastifyRequest } from 'fastify';
import type { DatabaseSync, StatementSync } from 'node:sqlite';
import { fingerprint } from '../accounts/passwords.ts';
import type { Databases } from '../databases.ts';
import type { Outbox } from '../outbox.ts';
import { day, now } from '../time.ts';

/** What leaves for the caller. */
export interface Answer {
  readonly headers: Partial<ReturnType<FastifyReply['getHeaders']>>;
  readonly body: string | Buffer;
}

/** Days for which a call is known again. */
const memory = 2;

/**
 * When the line breaks before the answer, browsers send a call again by themselves, and nothing on the page can prevent
 * it. Applications and pages therefore give each call a `requestId`: one that comes again under it gets the first answer, also
 * while the first is still being worked on, and nothing is done twice.
 */
export class FirstAnswers {
  readonly #changes: readonly StatementSync[];
  readonly #outbox: Outbox;
  readonly #running = new Map<string, Promise<Answer>>();

  constructor({ common, databases }: Databases, outbox: Outbox) {
    this.#outbox = outbox;
    const stores = [common, ...Object.values(databases).map(({ raw }) => raw)];
    for (const store of stores) {
      store.exec(`CREATE TABLE IF NOT EXISTS _answer (call TEXT PRIMARY KEY, date TEXT, headers TEXT, body);
        CREATE INDEX IF NOT EXISTS "_answer/date" ON _answer (date)`);
    }
    this.#changes = stores.map((store) => store.prepare('SELECT total_changes() AS n'));
  }

  /** Gives what the call was answered, or does the work. Inside a transaction of `store`, both are kept or neither. */
  of(
    { method, url, query, body }: FastifyRequest,
    store: DatabaseSync,
    caller: string,
    work: () => Answer | Promise<Answer>,
  ): Answer | Promise<Answer> {
    const { requestId } = { ...(body as object | null), ...(query as object) } as Record<string, unknown>;
    if (typeof requestId !== 'string') return work();
    const call = fingerprint([caller, method, url.split('?')[0], requestId].join(' '));
    const known = this.#running.get(call) ?? keptIn(store, call);
    if (known) return known;

    const before = this.#deeds();
    const keep = (answer: Answer) => {
      // What has done nothing may be asked again, and reports are long. Tokens are kept nowhere.
      const isSecret = answer.headers['cache-control'] === 'no-store';
      if (!isSecret && this.#deeds() !== before) keepIn(store, call, answer);
      return answer;
    };
    const answer = work();
    if (!(answer instanceof Promise)) return keep(answer);
    const running = answer.then(keep).finally(() => this.#running.delete(call));
    this.#running.set(call, running);
    return running;
  }

  /** Grows with every row that is written, and with everything that is sent. */
  #deeds(): number {
    return this.#changes.reduce((sum, changes) => sum + Number(changes.get()!['n']), this.#outbox.sent);
  }
}

function keptIn(store: DatabaseSync, call: string): Answer | undefined {
  const row = store.prepare('SELECT headers, body FROM _answer WHERE call = ?').get(call);
  if (!row) return undefined;
  const { headers, body } = row;
  return {
    headers: JSON.parse(String(headers)) as Answer['headers'],
    body: body instanceof Uint8Array ? Buffer.from(body) : String(body),
  };
}

function keepIn(store: DatabaseSync, call: string, { headers, body }: Answer): void {
  store.prepare('DELETE FROM _answer WHERE date < ?').run(day(-memory));
  store
    .prepare('INSERT INTO _answer (call, date, headers, body) VALUES (?, ?, ?, ?)')
    .run(call, now(), JSON.stringify(headers), body);
}
