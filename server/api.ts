import type { FastifyReply, FastifyRequest } from 'fastify';
import type { DatabaseSync } from 'node:sqlite';
import type { ClientName } from './accounts/clients.ts';
import type { Db } from './db.ts';
import type { Outbox } from './outbox.ts';
import type { Session } from './session.ts';

export { droit } from '#domain/entities/codes';
export { check } from './check.ts';
export { notFound, refuse, Refusal } from './errors.ts';
export { sql } from './sql.ts';
export { day, now } from './time.ts';

/** What an endpoint gets that anybody may call. */
export interface OpenCall {
  readonly body: unknown;
  readonly query: unknown;
  readonly params: Record<string, string>;
  /** Accounts and tokens, shared by all clients. */
  readonly common: DatabaseSync;
  readonly databases: Readonly<Record<ClientName, Db>>;
  readonly outbox: Outbox;
  /** Begins the links of letters. What a caller says in her request must not lead others elsewhere. */
  readonly address: string;
  readonly request: FastifyRequest;
  readonly reply: FastifyReply;
}

/** What an endpoint gets behind the check of token and profile. */
export interface Call extends OpenCall {
  /** The rows of the client to which the chosen profile belongs. */
  readonly db: Db;
  readonly user: Session;
}

export type Routes<C> = Record<
  'get' | 'post' | 'put' | 'delete',
  /** What the handler gives is the answer; a call that fails changes nothing. */
  (path: string, handler: (call: C) => unknown) => void
>;
/** Endpoints of `app` itself are the staff's; parents, providers and other people's rights are refused before the handler runs. */
export interface Api extends Routes<Call> {
  /** For those of the staff who hold one of these roles: `app.for(droit.gererConges).get(…)`. */
  for(...roles: readonly number[]): Routes<Call>;
  /** For the providers of home daycares too, who see nothing of the office and of one another. */
  readonly staffAndProviders: Routes<Call>;
  /** For parents too: the handler looks whom it answers, with `mayMeet`. */
  readonly everyone: Routes<Call>;
  /** Endpoints that need no token: signing in, versions, forgotten passwords. */
  readonly open: Routes<OpenCall>;
}

/** Declares the endpoints of one area: the default export of an `.api.ts` file. */
export const api = (register: (app: Api) => void) => register;
