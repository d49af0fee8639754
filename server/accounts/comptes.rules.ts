import type { DatabaseSync } from 'node:sqlite';
import { droit, typePersonne } from '#domain/entities/codes';
import { accountsOf } from './accounts.ts';
import { addressesOf, administratorsOf, opensNothing } from './profiles.ts';
import { parentRoles } from './roles.ts';
import { isAdministrator } from '../session.ts';
import { day, rules, sql } from '../rules.ts';
import type { Db } from '../db.ts';

/** By these a person signs in, or no longer does. */
const doors = ['usager', 'email_work', 'statut'] as const;

/** Whoever signs in with a person's address works as that person: her rights must not grow by it. */
export default rules((on) => {
  on.saved('personne', ({ row, old, state, db, user, refuse }) => {
    if (!user || isAdministrator(user)) return;
    const door = doors.find((field) => row[field] !== old?.[field]);
    if (old && state !== 'Deleted' && !door) return;
    const usual = row.personne_type_id === typePersonne.parent ? parentRoles : [];
    const held = db.all('role_personne', { personne_id: row.id }).map(({ role_id }) => role_id!);
    if (held.some((role) => !usual.includes(role) && !user.roles.has(role))) {
      refuse("Cette personne a plus de droits que vous : son accès est réservé à l'administration.", door);
    }
  });

  // A slip in her own file, and nobody could give it back to her.
  on.saved('role_personne', ({ db, row, state, user, refuse }) => {
    if (user && state === 'Deleted' && row.role_id === droit.administration && !hasAdministrator(db))
      refuse(nobodyLeft);
  });
  on.saved('personne', ({ db, row, old, user, refuse }) => {
    if (!user || !old || opensNothing(old) || !opensNothing(row) || hasAdministrator(db)) return;
    if (db.one('role_personne', { personne_id: row.id, role_id: droit.administration }))
      refuse(nobodyLeft, 'statut');
  });

  // Whose file is closed, or who has another address, reads nothing more from now on, wherever she is signed in.
  on.saved('personne', ({ row, old, state, db, common, user }) => {
    if (!old || row.personne_type_id === typePersonne.enfant) return;
    const open = state === 'Deleted' || opensNothing(row) ? [] : addressesOf(row);
    const closed = opensNothing(old) ? [] : addressesOf(old).filter((address) => !open.includes(address));
    db.afterCommit(() => {
      // Who changes her own address still has her new account to make.
      for (const address of closed)
        if (address !== user?.email) accountsOf(common).signOutEverywhere(address);
    });
  });
});

/** Whose last day is over since then reads nothing more either, though her page has stayed open. */
export function endAccess(db: Db, common: DatabaseSync, since: string | null): void {
  const left = sql`date_depart >= ${since ?? day(-1)} AND date_depart < ${day()}`;
  for (const address of db.all('personne', left).flatMap(addressesOf)) {
    accountsOf(common).signOutEverywhere(address);
  }
}

const nobodyLeft = "Il ne resterait personne à l'administration. Donnez d'abord ce rôle à quelqu'un d'autre.";

const hasAdministrator = (db: Db): boolean =>
  administratorsOf(db).some((personne) => addressesOf(personne).length > 0);
