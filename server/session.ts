import type { IncomingHttpHeaders } from 'node:http';
import type { DatabaseSync } from 'node:sqlite';
import { droit, personnel, typePersonne } from '#domain/entities/codes';
import { accountsOf, type Accounts } from './accounts/accounts.ts';
import { type ClientName, clients } from './accounts/clients.ts';
import { devicesOf } from './accounts/devices.ts';
import type { Claims } from './accounts/jwt.ts';
import { missingRole } from './accounts/roles.ts';
import { Refusal } from './errors.ts';

export type { ClientName };

/** Who calls, and in which of her profiles. */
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

/** Parents, and whoever else is not of the staff, work with their own family's data alone. */
export const isParent = ({ personneTypeId }: Session): boolean => !personnel.includes(personneTypeId);

const office: readonly number[] = [droit.administration, droit.visites, droit.inspections, droit.bureau];

/**
 * At a coordinating office, employees are the providers of its home daycares: each works with her own home alone, unless
 * the office has given her a role of its agents.
 */
export const isProvider = ({
  client,
  personneTypeId,
  roles,
}: Pick<Session, 'client' | 'personneTypeId' | 'roles'>): boolean =>
  clients[client].type === clients.bureau.type &&
  personneTypeId === typePersonne.employe &&
  !office.some((role) => roles.has(role));

/** Whoever works with more than one family, or more than one home. */
export const isStaff = (user: Session): boolean => !isParent(user) && !isProvider(user);

/** For endpoints that show or change what concerns more than one family. */
function staffOnly(user: Session): void {
  if (!isStaff(user)) throw new Refusal(400, 'Cette opération est réservée au personnel.');
}

/** Providers write to their office too. */
export function noParents(user: Session): void {
  if (isParent(user)) throw new Refusal(400, 'Cette opération est réservée au personnel.');
}

export const isAdministrator = ({ roles }: Session): boolean => roles.has(droit.administration);
const forAdministrators = "Réservé à l'administration.";

/** For endpoints that look after accounts and devices. */
export function administratorsOnly(user: Session): void {
  if (!isAdministrator(user)) throw new Refusal(400, forAdministrators);
}

/** Whether she holds one of the roles; administrators hold them all. */
export const holds = (user: Session, roles: readonly number[]): boolean =>
  isAdministrator(user) || roles.some((role) => user.roles.has(role));

/** For endpoints that a numbered role opens. */
export function holdersOnly(user: Session, roles: readonly number[]): void {
  staffOnly(user);
  needsRole(user, roles);
}

/** Providers too may hold it, for their own homes. */
export function providersToo(user: Session, roles: readonly number[]): void {
  noParents(user);
  needsRole(user, roles);
}

export function needsRole(user: Session, roles: readonly number[]): void {
  if (!holds(user, roles)) throw new Refusal(400, missingRole(roles));
}

/** Its sign-in, and the profile when one is named, have not ended, and its device is still let in. */
export const isOpen = (
  common: DatabaseSync,
  { signIn, client, key }: Pick<Session, 'signIn' | 'client'> & { readonly key?: string },
): boolean =>
  accountsOf(common).isSignedIn(signIn) &&
  (!key || !!accountsOf(common).profile(key)) &&
  devicesOf(common).letsIn(signIn, client);

interface Request {
  readonly headers: IncomingHttpHeaders;
  readonly url?: string;
}

/** Pictures and documents are opened by plain addresses, which carry the profile's key and no token. */
const downloads =
  /^\/api\/(photo\/getphoto|document\/getdocument|ficheprotocole\/(getdocument|getficheassiduite)|horaires\/getrapportft)$/i;
/** What the chooser of profiles needs before an open profile is chosen. */
const forLocked = /^\/(breeze\/breeze(tv|jira)?\/(metadata|parameter|ping)|api\/account\/(modules|logout))$/i;

const refuse = (message: string): never => {
  throw new Refusal(401, message);
};

/** The session of a call, from its token and profile key; anything missing or out of date is refused with a 401. */
export function sessionOf(request: Request, common: DatabaseSync): Session {
  const accounts = accountsOf(common);
  // The router, too, takes what follows a "#" for no part of the path.
  const [path = '', search] = (request.url ?? '').split('#')[0]!.split('?');
  const query = new URLSearchParams(search);
  const token = tokenOf(request);
  const key = String(request.headers['privatekey'] || query.get('key') || query.get('id2') || '');

  if (!token && key && downloads.test(path)) {
    const profile = accounts.profile(key) ?? refuse('Profil inconnu.');
    const { email, client, personne_id: personneId } = profile;
    // The key alone opens nothing once its owner has signed out everywhere, or her last device was blocked.
    const isIn = accounts.signInsOf(email).some((signIn) => devicesOf(common).letsIn(signIn, client));
    if (!isIn) refuse('La session est terminée.');
    return { email, signIn: '', key, client, personneId, personneTypeId: 0, roles: new Set() };
  }

  const claims = signedInClaims(token, accounts);
  const profile =
    accounts.profile(keyAmong(claims, key) ?? refuse('Profil inconnu.')) ?? refuse('Profil inconnu.');
  const signIn = String(claims['sid']);
  const isLocked = claims[`Locked_${profile.key}`] || !devicesOf(common).letsIn(signIn, profile.client);
  if (isLocked && !forLocked.test(path)) refuse('Ce profil est verrouillé.');
  return {
    email: profile.email,
    signIn,
    key: profile.key,
    client: profile.client,
    personneId: profile.personne_id,
    personneTypeId: Number(claims[`PersonneTypeId_${profile.key}`]),
    roles: new Set(String(claims[`PersonneRoles_${profile.key}`]).split(',').filter(Boolean).map(Number)),
  };
}

/** The sign-in that a call belongs to: an expired token still names it, so that one can always sign out. */
export function signInOf(
  request: Request,
  common: DatabaseSync,
  time = 0,
): { id: string; email: string } | null {
  const claims = accountsOf(common).signer.read(tokenOf(request), time);
  return claims && { id: String(claims['sid']), email: String(claims['unique_name']) };
}

function tokenOf({ headers, url }: Request): string {
  const bearer = /^Bearer (.+)$/i.exec(headers.authorization ?? '')?.[1];
  return bearer ?? new URLSearchParams(url?.split('?')[1]).get('access_token') ?? '';
}

/** The claims of a token whose sign-in is still open. */
function signedInClaims(token: string, accounts: Accounts): Claims {
  const claims = accounts.signer.read(token) ?? refuse("Le jeton d'accès manque ou n'est plus valide.");
  return accounts.isSignedIn(String(claims['sid'])) ? claims : refuse('La session est terminée.');
}

/** Photo addresses of the shell name the profile by its person, hub connections by nothing: then the token's own profile counts. */
function keyAmong(claims: Claims, given: string): string | undefined {
  const person = given || String(claims['PERSON_ID']);
  return Object.keys(claims)
    .filter((name) => name.startsWith('PersonneId_'))
    .map((name) => name.slice('PersonneId_'.length))
    .find((key) => key === given || String(claims[`PersonneId_${key}`]) === person);
}
