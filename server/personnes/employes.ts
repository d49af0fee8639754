import { droit, etat, personnel, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { hasLeft } from './departs.ts';
import type { Db } from '../db.ts';
import { refuse } from '../errors.ts';
import { isAdministrator, type Session } from '../session.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';

/** Others see their own file alone. */
export const seesAllEmployes = (user: Session): boolean =>
  isAdministrator(user) || user.roles.has(droit.tousEmployes);

/**
 * On this day she no longer works here: her last day is over, or her file is closed. A file that is closed without a date
 * counts from today on: what was before stays.
 */
export const estPartie = (personne: Row<'personne'>, date = day()): boolean => {
  const isClosed = hasLeft(personne) || personne.statut === etat.supprime;
  const isOver = !!personne.date_depart && day(0, personne.date_depart) < day(0, date);
  return isOver || (isClosed && day(0, date) >= day());
};

/** Few write down a last day: that on which her file was closed is kept, until she is back. */
export function retenirCloture(db: Db, row: Row<'personne'>, old: Row<'personne'>): void {
  if (!hasLeft(row)) db.prepare('DELETE FROM _cloture WHERE personne_id = ?').run(row.id);
  else if (!hasLeft(old))
    db.prepare('INSERT OR REPLACE INTO _cloture (personne_id, date) VALUES (?, ?)').run(row.id, day());
}

/** The last days of employees whose files were closed without one. */
export const cloturesDe = (db: Pick<Db, 'prepare'>): ReadonlyMap<string | null, string> =>
  new Map(
    db
      .prepare(
        'SELECT c.* FROM _cloture c JOIN personne p ON p.id = c.personne_id WHERE p.date_depart IS NULL',
      )
      .all()
      .map(({ personne_id, date }) => [String(personne_id), String(date)]),
  );

/** On this day she does not work here yet. */
export const estAVenir = ({ date_embauche }: Row<'personne'>, date: string): boolean =>
  !!date_embauche && day(0, date) < day(0, date_embauche);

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
