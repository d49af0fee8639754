import { droit, etat, personnel, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { estPartie as hasEnded } from '#domain/rules/arriveeDepart';
import type { Db } from '../db.ts';
import { refuse } from '../errors.ts';
import { isAdministrator, type Session } from '../session.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';

/** Others see their own file alone. */
export const seesAllEmployes = (user: Session): boolean =>
  isAdministrator(user) || user.roles.has(droit.tousEmployes);

/**
 * On this day she no longer works here: her last day is over, or her file is closed. `fermeture` is the day on which that
 * was done, and counts.
 */
export const estPartie = (personne: Row<'personne'>, date = day(), fermeture?: string): boolean =>
  hasEnded(personne, date, { today: day(), fermeture });

/** Somebody who works here; nobody for the key of a child or parent. */
export const employe = (db: Db, id: string): Row<'personne'> | undefined =>
  db.one('personne', { id, personne_type_id: personnel });

/** For endpoints of employees' files. */
export function ownFileOrAll(user: Session, personneId: string | null): void {
  if (personneId !== user.personneId && !seesAllEmployes(user))
    refuse("Ce dossier est celui de quelqu'un d'autre.");
}

/** Who works in an installation today, by name; -1: in any. */
export const employesOf = (db: Db, installationId: number): Row<'personne'>[] =>
  db
    .all(
      'personne',
      sql`personne_type_id = ${typePersonne.employe} AND statut = ${etat.actif}
      AND (${installationId} = -1
        OR id IN (SELECT personne_id FROM educatrice_installation WHERE installation_id = ${installationId}))
      ORDER BY sortable(nom), sortable(prenom)`,
    )
    .filter((personne) => !estPartie(personne));

/** What an employee does, in words. */
export const fonctionsOf = (db: Db, personne_id: string): string[] =>
  db
    .all('educatrice_fonction', { personne_id })
    .flatMap(({ fonction_id }) => db.one('fonction', { id: fonction_id })?.description ?? []);

/** Educators and whether they are qualified: the first of the functions asks for a diploma. */
export function educatorsOf(db: Db): ReadonlyMap<string, boolean> {
  const functions = new Map(db.all('fonction').map(({ id, description }) => [id, description ?? '']));
  return new Map(
    db
      .all('educatrice_fonction')
      .map(({ personne_id, fonction_id }) => [personne_id!, functions.get(fonction_id) ?? ''] as const)
      .filter(([, name]) => name.startsWith('Éducatrice'))
      .map(([id, name]) => [id, name.startsWith('Éducatrice ou')]),
  );
}
