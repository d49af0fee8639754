import { droit, personnel, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { memeNom } from '#domain/rules/memeNom';
import { prenomNom } from '#domain/rules/noms';
import { adresseFixe } from '#domain/rules/registration';
import { addressesOf, openedBy, opensNothing } from './access.ts';
import { accountsOf, fold } from './accounts.ts';
import { clientNames } from './clients.ts';
import { administratorsOf, clientOf, profilesOf, type Profile } from './profiles.ts';
import { parentRoles } from './roles.ts';
import { isAdministrator } from '../session.ts';
import { day, rules, sql } from '../rules.ts';
import type { Databases } from '../databases.ts';
import type { Db } from '../db.ts';

/** By these a person signs in, or no longer does. */
const addresses = ['usager', 'email_work'] as const;
const doors = [...addresses, 'statut'] as const;

/** Whoever signs in with a person's address works as that person: her rights must not grow by it. */
export default rules((on) => {
  on.saved('personne', ({ row, old, state, db, user, refuse }) => {
    if (!user || isAdministrator(user)) return;
    const door = doors.find((field) => row[field] !== old?.[field]);
    const isStaff = personnel.includes(row.personne_type_id ?? 0);
    if (old && isStaff && opensNothing(old) && !opensNothing(row))
      refuse("Seule l'administration peut rouvrir un dossier.", door ?? 'date_depart');
    if (old && state !== 'Deleted' && !door) return;
    const usual = row.personne_type_id === typePersonne.parent ? parentRoles : [];
    const held = db.all('role_personne', { personne_id: row.id }).map(({ role_id }) => role_id!);
    // A file that is closed gives nobody a right.
    const isClosing = !!old && state !== 'Deleted' && door === 'statut' && opensNothing(row);
    if (isClosing && !held.includes(droit.administration)) return;
    if (held.some((role) => !usual.includes(role) && !user.roles.has(role))) {
      refuse("Cette personne a plus de droits que vous : son accès est réservé à l'administration.", door);
    }
  });

  // With an address comes whatever it opens: a parent's, her children's files, as soon as somebody registers it.
  on.saved('personne', ({ row, old, state, db, user, refuse }) => {
    if (!user || isAdministrator(user) || state === 'Deleted' || row.personne_type_id === typePersonne.enfant)
      return;
    const before = old ?? replacedBy(db, row);
    const field = before && changedAddress(row, before);
    if (field) refuse(adresseFixe, field);
  });

  // The address of a post goes to the next one who holds it: she must not come in by an old password, nor the last one
  // as her.
  on.saved('personne', ({ row, old, state, common, databases, db, user, refuse }) => {
    if (!user || state === 'Deleted' || !personnel.includes(row.personne_type_id ?? 0)) return;
    const accounts = accountsOf(common);
    const before = old ? openedBy(old) : [];
    for (const address of openedBy(row).filter((one) => !before.includes(one))) {
      const others = db
        .all(
          'personne',
          sql`id IN ${accounts.personsOf(address, user.client)} OR ${address} IN (lower(usager), lower(email_work))`,
        )
        .filter((other) => personnel.includes(other.personne_type_id ?? 0) && !memeNom(other, row));
      if (!others.length) continue;
      const known = opening({ common, databases }, address).filter(({ PersonneId }) => PersonneId !== row.id);
      // She comes in by it already, here or elsewhere.
      if (known.some(({ lastName: nom, firstName: prenom }) => memeNom({ nom, prenom }, row))) continue;
      const isUsed = !!accounts.find(address)?.active;
      if (isUsed && address === user.email)
        refuse('Vous vous connectez vous-même avec cette adresse. Choisissez-en une autre.');
      if (isUsed && known.some((one) => clientOf(one) !== user.client))
        refuse(
          "Quelqu'un d'autre se connecte avec cette adresse dans un autre service de garde. Choisissez-en une autre.",
        );
      if (isUsed)
        db.notices.add(
          `${address} servait déjà à quelqu'un d'autre : l'ancien mot de passe ne vaut plus. Pour en choisir un, il faut un courriel d'activation, qui s'envoie du dossier d'utilisateur, sous « Accès ».`,
        );
      // Letters that somebody has kept end with it.
      db.afterCommit(() => accounts.close(address));
    }
  });

  // A slip in her own file, and nobody could give it back to her.
  on.saved('role_personne', ({ common, db, row, state, user, refuse }) => {
    if (user && state === 'Deleted' && row.role_id === droit.administration && !hasAdministrator(common, db))
      refuse(nobodyLeft);
  });
  on.saved('personne', ({ common, db, row, old, user, refuse }) => {
    if (!user || !old || opensNothing(old)) return;
    const isClosing = opensNothing(row);
    const field = isClosing ? 'statut' : changedAddress(row, old);
    if (!field || !db.one('role_personne', { personne_id: row.id, role_id: droit.administration })) return;
    if (!hasAdministrator(common, db)) refuse(isClosing ? nobodyLeft : nobodyEnters, field);
  });

  // A new address has no password yet: whoever came in by the old one finds the door shut, and nobody knows why.
  on.saved('personne', ({ common, databases, db, row, old, user }) => {
    if (!user || !old || !personnel.includes(row.personne_type_id ?? 0) || opensNothing(row)) return;
    if (!changedAddress(row, old)) return;
    const isActive = (address: string) => !!accountsOf(common).find(address)?.active;
    const opensHere = (address: string) =>
      opening({ common, databases }, address).some((profile) => clientOf(profile) === user.client);
    const [before, after] = [openedBy(old).filter(isActive), openedBy(row)];
    if (!before.length || !after.length || before.some(opensHere)) return;
    const isSelf = row.id === user.personneId;
    if (!after.some(isActive)) db.notices.add(isSelf ? ownDoor : doorOf(row));
    else if (isSelf)
      db.notices.add(
        "Votre adresse est changée : c'est avec la nouvelle que vous vous connectez maintenant.",
      );
  });

  // Whose file is closed, or who has another address, reads nothing more from now on, wherever she is signed in.
  on.saved('personne', ({ row, old, state, db, common, databases, user }) => {
    if (!old || row.personne_type_id === typePersonne.enfant) return;
    const open = state === 'Deleted' || opensNothing(row) ? [] : addressesOf(row);
    const closed = opensNothing(old) ? [] : addressesOf(old).filter((address) => !open.includes(address));
    db.afterCommit(() => {
      // Who changes her own address still has her new account to make.
      for (const address of closed.filter((one) => one !== user?.email)) {
        // Whoever writes somebody's address into her own file, and takes it back, ends nothing else of hers.
        endProfile({ common, databases }, db, address, row);
        if (user) closeUnused({ common, databases }, address);
      }
    });
  });
});

/** Whose last day is over since then reads nothing more either, though her page has stayed open. */
export function endAccess(all: Databases, db: Db, since: string | null): void {
  const left = sql`date_depart >= ${since ?? day(-1)} AND date_depart < ${day()}`;
  for (const person of db.all('personne', left).filter(opensNothing))
    for (const address of addressesOf(person)) endProfile(all, db, address, person);
  const closed = db.all('personne', sql`personne_type_id IS NOT ${typePersonne.enfant}`).filter(opensNothing);
  for (const address of new Set(closed.flatMap(addressesOf))) closeUnused(all, address);
}

/** As whom an address comes in, at all clients. */
const opening = (all: Databases, address: string): Profile[] =>
  profilesOf(all, address).filter(({ Locked }) => !Locked);

function endProfile(all: Databases, db: Db, address: string, { id }: Row<'personne'>): void {
  const client = clientNames.find((name) => all.databases[name] === db)!;
  accountsOf(all.common).endProfile(address, client, id!);
}

/** Whoever comes back, or gets the address after her, begins with a letter. */
function closeUnused(all: Databases, address: string): void {
  const accounts = accountsOf(all.common);
  const { active, password } = accounts.find(address) ?? {};
  if ((active || password) && !opening(all, address).length) accounts.close(address);
}

/** A file that is deleted and added again in one save is the same one, changed. */
const replacedBy = (db: Db, { id }: Row<'personne'>): Row<'personne'> | undefined =>
  db.changes
    .filter(({ type, state }) => type === 'personne' && state === 'Deleted')
    .map(({ row }) => row as Row<'personne'>)
    .find((row) => row.id === id);

const changedAddress = (row: Row<'personne'>, old: Row<'personne'>) =>
  addresses.find((name) => fold(row[name] ?? '') !== fold(old[name] ?? ''));

const ownDoor =
  "L'ancienne adresse ne vous ouvre plus ce service de garde. Avant de fermer cette page, envoyez le courriel d'activation à la nouvelle, du dossier d'utilisateur, sous « Accès », et choisissez un mot de passe.";
const doorOf = (row: Row<'personne'>) =>
  `${prenomNom(row)} ne peut plus se connecter : sa nouvelle adresse n'a pas encore de compte. Pour en ouvrir un : « Créer un compte », à la page de connexion, ou le courriel d'activation du dossier d'utilisateur.`;

const nobodyLeft =
  "Il ne resterait à l'administration personne qui puisse se connecter. Donnez d'abord ce rôle à quelqu'un dont le compte est activé.";
const nobodyEnters =
  "Plus personne à l'administration ne pourrait se connecter : cette adresse n'a pas encore de compte. Créez-le d'abord avec « Créer un compte », à la page de connexion.";

/** Whoever has not opened her letter yet can't help. */
const hasAdministrator = (common: Databases['common'], db: Db): boolean =>
  administratorsOf(db)
    .flatMap(addressesOf)
    .some((address) => accountsOf(common).find(address)?.active);
