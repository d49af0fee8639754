import type { IncomingMessage } from 'node:http';
import type { DatabaseSync } from 'node:sqlite';
import type { ClientName } from './accounts/clients.ts';
import { Refusal } from './errors.ts';

/** Who calls, in which profile. */
export interface Session {
  email: string;
  /** The sign-in that the access token belongs to; empty for downloads. */
  signIn: string;
  /** Key of the profile. */
  key: string;
  /** The client whose database the profile works in. */
  client: ClientName;
  personneId: string;
  /** 1 parent, 2 employee or provider, 3 user. */
  personneTypeId: number;
  /** Numbers of the roles that the person held when the token was made. */
  roles: ReadonlySet<number>;
}

export function sessionOf(_request: IncomingMessage, _common: DatabaseSync): Session {
  throw new Refusal(401, 'Connexion requise.');
}
