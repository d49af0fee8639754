import { droit, personnel, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { estFini } from '#domain/rules/arriveeDepart';
import { memeNom } from '#domain/rules/memeNom';
import { prenomNom } from '#domain/rules/noms';
import { adresseFixe } from '#domain/rules/registration';
import { addressesOf, closes, estLaMeme, openedBy, opensNothing } from './access.ts';
import { accountsOf, fold } from './accounts.ts';
import { clientNames } from './clients.ts';
import { administratorsOf, clientOf, profilesOf } from './profiles.ts';
import { parentRoles } from './roles.ts';
import { adresseLibre } from '../personnes/parents.ts';
import { isAdministrator, type Session } from '../session.ts';
import { day, rules, type Saved, sql } from '../rules.ts';
import type { Databases } from '../databases.ts';
import type { Db } from '../db.ts';

type Personne = Row<'personne'>;

/** By these a person signs in, */
const addresses = ['usager', 'email_work'] as const;
/** and these say whether she still does. */
const stay = ['statut', 'date_depart', 'date_embauche'] as const;

/**
 * A closed file opens nothing, so that nothing else need end with it. A password ends when its address passes to somebody
 * else, and only then.
 */
export default rules((on) => {
  // Whoever signs in with a person's address works as that person: the administration says who does.
  on.saved('personne', ({ row, state, common, db, user, refuse }) => {
    if (!user || isAdministrator(user) || row.personne_type_id === typePersonne.enfant) return;
    const old = before(db).find(({ id }) => id === row.id);
    const field = old && stay.find((one) => row[one] !== old[one]);
    const held = db.all('role_personne', { personne_id: row.id }).map(({ role_id }) => role_id!);
    const usual = row.personne_type_id === typePersonne.parent ? parentRoles : [];
    const hasMore = held.some((role) => !usual.includes(role) && !user.roles.has(role));
    // Any other file may be closed: that gives nobody a right. A new one may have the number of somebody who is gone.
    const isShutOut = !!old && held.includes(droit.administration) && closes(row, old);
    if (hasMore && (!old || state === 'Deleted' || isShutOut || !estLaMeme(row, old)))
      refuse("Cette personne a plus de droits que vous : son accès est réservé à l'administration.", field);
    if (!old || state === 'Deleted') return;
    const address = changedAddress(row, old);
    if (address && !adresseLibre(common, db, old)) refuse(adresseFixe, address);
    if (isStaff(row) && opensNothing(old) && !opensNothing(row))
      refuse("Seule l'administration peut rouvrir un dossier.", field);
  });

  // Who comes in by this file, and who no longer does.
  on.saved('personne', (saved) => {
    const { row, old, state, common, db, user, refuse } = saved;
    if (!user || !isStaff(row)) return;
    const open = state === 'Deleted' ? [] : openedBy(row);
    // Nobody saves her file again on the day on which she comes back.
    const firstDay = [day(), row.date_embauche ?? ''].sort().at(-1)!;
    const comes = state !== 'Deleted' && !estFini(row, firstDay);
    const passed = (comes ? addressesOf(row) : []).filter((address) => passes(saved, address));
    // Letters that somebody has kept end with it.
    for (const address of passed) db.afterCommit(() => accountsOf(common).close(address));

    const isActive = (address: string) => accountsOf(common).isActive(address);
    const enters = (address: string) => !passed.includes(address) && isActive(address);
    if (!old || !openedBy(old).some(enters)) return;
    const isSelf = row.id === user.personneId;
    if (open.some(enters)) {
      if (isSelf && openedBy(old).includes(user.email) && !open.includes(user.email)) db.notices.add(newDoor);
      return;
    }
    // A slip in her own file, and nobody could give it back to her.
    const isAdmin = !!db.one('role_personne', { personne_id: row.id, role_id: droit.administration });
    if (isAdmin && !administratorsOf(db).flatMap(addressesOf).some(enters))
      refuse(open.length ? nobodyEnters : nobodyLeft, changedAddress(row, old) ?? 'statut');
    if (isSelf && open.length) db.notices.add(ownDoor);
    // Of an address that was in use, the notice above says how she comes in.
    else if (open.length && !open.some(isActive)) db.notices.add(doorOf(row));
  });
  on.saved('role_personne', ({ common, db, row, state, user, refuse }) => {
    if (!user || state !== 'Deleted' || row.role_id !== droit.administration) return;
    const enters = (address: string) => accountsOf(common).isActive(address);
    if (!administratorsOf(db).flatMap(addressesOf).some(enters)) refuse(nobodyLeft);
  });

  // Whose file is closed, or who has another address, reads nothing more from now on, wherever she is signed in.
  on.saved('personne', ({ row, old, state, db, common, databases, user }) => {
    if (!old) return;
    const open = state === 'Deleted' ? [] : openedBy(row);
    for (const address of openedBy(old).filter((one) => !open.includes(one)))
      db.afterCommit(() => leave({ common, databases }, db, old, address, user));
  });
});

/** Whose last day is over since then reads nothing more either, though her page has stayed open. */
export function endAccess(all: Databases, db: Db, since: string | null): void {
  const left = sql`date_depart >= ${since ?? day(-1)} AND date_depart < ${day()}
    AND personne_type_id IS NOT ${typePersonne.enfant}`;
  for (const person of db.all('personne', left).filter(opensNothing))
    for (const address of addressesOf(person)) leave(all, db, person, address);
}

function leave({ common, databases }: Databases, db: Db, person: Personne, address: string, by?: Session) {
  accountsOf(common).addFormerHolder(address, person);
  // Who changes her own address still has her new account to make.
  if (address === by?.email) return;
  const client = clientNames.find((name) => databases[name] === db)!;
  accountsOf(common).endProfile(address, client, person.id!);
}

/**
 * Whether an address was somebody else's until now: that of a post goes to the next one who holds it, and a file may be
 * renamed for her. Who has come in by it, here or elsewhere, stays who she is.
 */
function passes(saved: Saved<'personne'>, address: string): boolean {
  const { row, old, common, databases, db, user, refuse } = saved;
  const latest = before(db).filter((one) => openedBy(one).includes(address));
  const known = [...latest, ...accountsOf(common).formerHolders(address)];
  // Nobody else writes what she is called in her own file.
  const isOwn = row.id === user!.personneId && latest.some(({ id }) => id === row.id);
  if (isOwn || known.some((one) => estLaMeme(one, row))) return false;
  const others = profilesOf({ common, databases }, address).filter(({ PersonneId }) => PersonneId !== row.id);
  const open = others.filter(({ Locked }) => !Locked);
  if (open.some(({ personName: nom }) => memeNom({ nom }, row))) return false;
  // A database may be older than its notes of former holders: there the profile that one has left behind tells of her.
  const hasOpened = accountsOf(common).personsOf(address, user!.client);
  if (!known.length && !others.length && hasOpened.every((id) => id === row.id)) return false;
  // Who comes back has left her address to somebody who uses it, or is about to.
  const isLeft = !!open.length && !!old && addressesOf(old).includes(address) && opensNothing(old);
  if (!isLeft && !accountsOf(common).isActive(address)) return true;

  // It may open an administrator's second file, and nobody else sends the letter that is needed then.
  if (!isAdministrator(user!)) refuse(dossierDonne, 'nom');
  const field = addresses.find((name) => fold(row[name] ?? '') === address);
  if (address === user!.email)
    refuse('Vous vous connectez vous-même avec cette adresse. Choisissez-en une autre.', field);
  if (open.some((one) => clientOf(one) !== user!.client || one.PersonneTypeId === typePersonne.parent))
    refuse(
      "Quelqu'un d'autre se connecte avec cette adresse, comme parent ou dans un autre service de garde. Choisissez-en une autre ou, si c'est la même personne, donnez-lui le même nom dans ses deux dossiers.",
      field,
    );
  if (isLeft) refuse(adresseLaissee, field);
  db.notices.add(
    `${address} servait déjà à quelqu'un d'autre : l'ancien mot de passe ne vaut plus. Pour en choisir un, il faut un courriel d'activation, qui s'envoie du dossier d'utilisateur, sous « Accès ».`,
  );
  return true;
}

const isStaff = ({ personne_type_id }: Personne) => personnel.includes(personne_type_id ?? 0);

/** The files that this save changes, as they were. One that is deleted and added again in it is the same one. */
const before = (db: Db): Personne[] =>
  db.changes.flatMap(({ type, old }) => (type === 'personne' && old ? [old as Personne] : []));

const changedAddress = (row: Personne, old: Personne) =>
  addresses.find((name) => fold(row[name] ?? '') !== fold(old[name] ?? ''));

const dossierDonne =
  "Quelqu'un se connecte avec l'adresse de ce dossier : seule l'administration peut le donner à une autre personne.";
const adresseLaissee =
  "L'adresse courriel de ce dossier est maintenant celle de quelqu'un d'autre. Changez-la pour le rouvrir.";
const newDoor = "Votre adresse est changée : c'est avec la nouvelle que vous vous connectez maintenant.";
const ownDoor =
  "L'ancienne adresse ne vous ouvre plus ce dossier. Avant de fermer cette page, envoyez le courriel d'activation à la nouvelle, du dossier d'utilisateur, sous « Accès », et choisissez un mot de passe.";
const doorOf = (row: Personne) =>
  `Avec sa nouvelle adresse, ${prenomNom(row)} ne peut pas encore se connecter : il lui faut un compte. Pour l'ouvrir : « Créer un compte », à la page de connexion, ou le courriel d'activation du dossier d'utilisateur.`;

const nobodyLeft =
  "Il ne resterait à l'administration personne qui puisse se connecter. Donnez d'abord ce rôle à quelqu'un dont le compte est activé.";
const nobodyEnters =
  "Plus personne à l'administration ne pourrait se connecter : cette adresse n'a pas encore de compte. Créez-le d'abord avec « Créer un compte », à la page de connexion.";
