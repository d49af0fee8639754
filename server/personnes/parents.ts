import type { DatabaseSync } from 'node:sqlite';
import { dossierOuvert, etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { prioriteLien } from '#domain/rules/liens';
import { recordsOf } from '../accounts/access.ts';
import { accountsOf } from '../accounts/accounts.ts';
import type { Db } from '../db.ts';

/** The children whose parent this person is: for those whom she may only pick up, she is a contact like any other. */
export const childrenOf = (db: Db, personneId: string, personneTypeId: number): string[] =>
  childrenIn(db, recordsOf(db, personneId), personneTypeId);

const childrenIn = (db: Db, records: readonly string[], personneTypeId: number): string[] =>
  db
    .all('personne_lien', { personne_liee_id: records })
    .filter(({ type }) => prioriteLien(type, personneTypeId) === 1)
    .flatMap(({ personne_id }) => personne_id ?? []);

/**
 * Whether whoever keeps some children's files may write a contact's address: nobody comes in by the one that stands there,
 * and it opens no other child's file.
 */
export const adresseLibre = (
  common: DatabaseSync,
  db: Db,
  { id, personne_type_id, usager }: Row<'personne'>,
): boolean =>
  personne_type_id === typePersonne.parent &&
  !accountsOf(common).isActive(usager ?? '') &&
  db
    .all('personne', { id: childrenIn(db, [id!], personne_type_id) })
    .every(({ import_key }) => import_key?.includes(dossierOuvert));

/** The parents of these children, whoever else may pick them up. */
export function parentsOf(db: Db, enfantIds: readonly string[]): Row<'personne'>[] {
  const links = Map.groupBy(
    db.all('personne_lien', { personne_id: enfantIds }),
    ({ personne_liee_id }) => personne_liee_id,
  );
  return db
    .all('personne', { id: [...links.keys()] })
    .filter(({ statut }) => statut !== etat.supprime)
    .filter(({ id, personne_type_id }) =>
      links.get(id)!.some(({ type }) => prioriteLien(type, personne_type_id) === 1),
    );
}
