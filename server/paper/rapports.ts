import { randomUUID } from 'node:crypto';
import type { Call } from '../api.ts';
import type { Db } from '../db.ts';
import type { Paper } from './paper.ts';
import type { Session } from '../session.ts';

/** What a report is drawn from: the parameters as they came, to be read with `check`. */
export interface Asked {
  readonly db: Db;
  readonly user: Session;
  readonly body: unknown;
}

/** A report that the server draws on request: who may have it, and its pages. */
export interface Rapport {
  /** Any one of these roles opens it. */
  readonly roles: readonly number[];
  /** What its file is called when somebody saves it. */
  readonly name: string;
  readonly write: (asked: Asked) => Paper;
}

/** How long an address can be read, in milliseconds, and how many reports wait at once. */
const lifetime = 3_600_000;
const most = 50;

/** Reports that were drawn, by the secret in their address: a frame opens it without a token. */
const drawn = new Map<string, { readonly name: string; readonly content: Buffer; readonly until: number }>();

/** Keeps a document for whoever gets the address that this gives. */
export function publish({ request }: Pick<Call, 'request'>, name: string, content: Buffer): string {
  const id = randomUUID();
  drawn.set(id, { name, content, until: Date.now() + lifetime });
  for (const [old, { until }] of drawn) if (until < Date.now() || drawn.size > most) drawn.delete(old);
  return `${request.protocol}://${request.host}/api/rapports/${id}`;
}

export function published(id: string): { readonly name: string; readonly content: Buffer } | undefined {
  const found = drawn.get(id);
  return found && found.until > Date.now() ? found : undefined;
}
