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
type Roles = readonly [number, ...number[]];

/** Rights begin with nobody: each endpoint says for whom it is, before its handler runs. Administrators hold every role. */
export interface Api {
  /** For employees who hold one of these roles, those whose screens ask it: `app.for(droit.gererConges).get(…)`. */
  for(...roles: Roles): Routes<Call>;
  /** The same, and for the providers of home daycares who hold one: the handler keeps them to their own homes, with `mayMeet`. */
  forHomes(...roles: Roles): Routes<Call>;
  /** The same, and for parents: the handler looks whom it answers, with `mayMeet`. */
  forFamilies(...roles: Roles): Routes<Call>;
  /** For every employee and provider, whatever she holds. */
  readonly everyEmployee: Routes<Call>;
  /** For whoever is signed in, about her own account. */
  readonly everyone: Routes<Call>;
  /** Endpoints that need no token: signing in, versions, forgotten passwords. */
  readonly open: Routes<OpenCall>;
}

/** Declares the endpoints of one area: the default export of an `.api.ts` file. */
export const api = (register: (app: Api) => void) => register;
