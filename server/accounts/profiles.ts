import { droit, etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { memeNom } from '#domain/rules/memeNom';
import { prenomNom } from '#domain/rules/noms';
import type { Databases } from '../databases.ts';
import type { Db } from '../db.ts';
import { Refusal } from '../errors.ts';
import { childrenOf } from '../personnes/parents.ts';
import type { Session } from '../session.ts';
import { sql } from '../sql.ts';
import { openedBy, opensNothing } from './access.ts';
import { accountsOf } from './accounts.ts';
import { type ClientName, clientNames, clients } from './clients.ts';
import { devicesOf } from './devices.ts';
import { parentRoles } from './roles.ts';

/** One person whom an account may work as, in the form that the profile chooser reads. */
export interface Profile {
  Key: string;
  PersonneId: string;
  PersonneTypeId: number;
  ClientId: number;
  ClientType: string;
  /** Numbers of the roles held, joined by commas. */
  Roles: string;
  /** Name of the client. */
  Label: string;
  installationName: string;
  personName: string;
  firstName: string;
  lastName: string;
  personTypeName: string;
  localeId: 'fr-CA';
  /** Persons who have left keep their profile, but it opens nothing; nor does one whose client has not let the device in. */
  Locked: boolean;
}

export const clientOf = ({ ClientId }: Profile) => clientNames.find((name) => clients[name].id === ClientId)!;

/** Those of today. */
export const administratorsOf = (db: Db): Row<'personne'>[] =>
  db
    .all(
      'personne',
      sql`id IN (SELECT personne_id FROM role_personne WHERE role_id = ${droit.administration})`,
    )
    .filter((person) => !opensNothing(person));

const personTypes: Record<number, string> = {
  [typePersonne.parent]: 'Parent',
  [typePersonne.employe]: 'Employé',
  [typePersonne.utilisateur]: 'Utilisateur',
};

const persons = `
  SELECT p.id, p.nom, p.prenom, p.personne_type_id AS type, p.statut, p.date_embauche, p.date_depart, i.nom AS installation,
    (SELECT nom FROM bureau_coord LIMIT 1) AS client,
    (SELECT group_concat(role_id) FROM (SELECT role_id FROM role_personne WHERE personne_id = p.id ORDER BY role_id)) AS roles
  FROM personne p LEFT JOIN installation i ON i.id = p.installation_id
  WHERE lower(?) IN (lower(p.usager), lower(p.email_work)) AND coalesce(p.statut, 0) <> ${etat.supprime}
    AND p.personne_type_id IS NOT ${typePersonne.enfant}
  ORDER BY p.nom, p.prenom`;

interface Found {
  id: string;
  nom: string;
  prenom: string;
  type: number;
  statut: number;
  date_embauche: string | null;
  date_depart: string | null;
  installation: string | null;
  client: string;
  roles: string | null;
}

/**
 * Addresses of downloads carry the key of a profile for as long as somebody keeps them: the person's file tells whether
 * it still opens anything.
 */
export function holderOf(db: Db, session: Session): Session {
  const person = db.one('personne', { id: session.personneId });
  if (!person || !openedBy(person).includes(session.email)) {
    throw new Refusal(401, "Ce profil n'a plus accès à Tolvanex. Communiquez avec la direction.");
  }
  return withRoles(db, { ...session, personneTypeId: person.personne_type_id ?? 0 });
}

/** With the roles that she holds now: a token lasts for an hour, and names those of its beginning. */
export function withRoles(db: Db, session: Session): Session {
  const roles = db.all('role_personne', { personne_id: session.personneId }).map(({ role_id }) => role_id!);
  return { ...session, roles: new Set(roles) };
}

/**
 * A parent has a record in the file of each of her children, and comes in once: as long as she can, by the one by which she
 * came first. Whoever shares her address comes in apart.
 */
function eachOnce(found: readonly Found[], known: readonly string[]): Found[] {
  const since = ({ id }: Found) => (known.includes(id) ? known.indexOf(id) : known.length);
  const parents = found
    .filter(({ type }) => type === typePersonne.parent)
    .toSorted((a, b) => Number(opensNothing(a)) - Number(opensNothing(b)) || since(a) - since(b));
  return found.filter(
    (one) => one.type !== typePersonne.parent || parents.find((other) => memeNom(other, one)) === one,
  );
}

/** Every person, at every client, to whom this e-mail address belongs; those of a sign-in as its device opens them. */
export function profilesOf({ common, databases }: Databases, email: string, signIn?: string): Profile[] {
  const accounts = accountsOf(common);
  const isShut = (client: ClientName) => !!signIn && !devicesOf(common).letsIn(signIn, client);
  return clientNames.flatMap((client) =>
    eachOnce(
      databases[client].prepare(persons).all(email.trim()) as unknown as Found[],
      accounts.personsOf(email, client),
    ).map((person) => ({
      Key: accounts.keyOf(email, client, person.id),
      PersonneId: person.id,
      PersonneTypeId: person.type,
      ClientId: clients[client].id,
      ClientType: clients[client].type,
      Roles: person.roles ?? '',
      Label: person.client,
      installationName: person.installation ?? '',
      personName: prenomNom(person),
      firstName: person.prenom,
      lastName: person.nom,
      personTypeName: personTypes[person.type] ?? '',
      localeId: 'fr-CA',
      Locked: opensNothing(person) || isShut(client),
    })),
  );
}

/** Nobody hands out roles to parents: whoever stands as one in a child's file holds theirs when she signs in. */
export function welcomeParents({ databases }: Databases, profiles: readonly Profile[]): Profile[] {
  return profiles.map((profile) => {
    const { PersonneId: personne_id, PersonneTypeId: type, Roles } = profile;
    if (Roles || type !== typePersonne.parent) return profile;
    const db = databases[clientOf(profile)];
    if (!childrenOf(db, personne_id, type).length) return profile;
    for (const role_id of parentRoles) db.save('role_personne', { role_id, personne_id });
    return { ...profile, Roles: parentRoles.join() };
  });
}
