import { typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { statutMetFin } from '#domain/rules/arriveeDepart';
import { prenomNom } from '#domain/rules/noms';
import { departures } from '../personnes/departs.ts';
import type { Db } from '../db.ts';
import { estPartie } from '../personnes/employes.ts';
import { now } from '../time.ts';
import { ouvre } from './controleur.ts';
import { access } from './puces.ts';

/**
 * What a door does when a badge is held to its reader: it opens, or not, and remembers both. Whom it lets in is what its
 * controller was told last; who has left, or has given her badge back, is refused at once.
 */
export function presenter(db: Db, tableau_id: number, code: string, date = now()): boolean {
  const puce = db.one('puce', { code });
  const personne_id = puce ? holderOf(db, puce) : null;
  const porteur = db.one('personne', { id: personne_id });
  const accepte =
    !!porteur &&
    !statutMetFin(porteur) &&
    !estPartie(porteur, date) &&
    !(porteur.personne_type_id === typePersonne.parent && !hasChildHere(db, porteur, date)) &&
    ouvre(db, tableau_id, code, date);
  db.save('acces_porte', { tableau_id, puce_id: puce?.id ?? null, personne_id, date, accepte });
  return accepte;
}

/**
 * Who was taken off a child's contacts, is no longer authorised, or whose children have all left, comes to fetch nobody.
 * Of many parents the file has never said that they are.
 */
function hasChildHere(db: Db, { id }: Row<'personne'>, date: string): boolean {
  const isGone = departures(db);
  return db
    .all('personne_lien', { personne_liee_id: id })
    .some((lien) => lien.aut_venir_chercher !== false && !isGone(lien.personne_id, date));
}

/** Every badge for doors that somebody carries, by her name. */
export const pucesPortees = (db: Db): { readonly code: string; readonly porteur: string }[] =>
  db
    .all('puce', { type_puce: access })
    .flatMap((puce) => {
      const porteur = prenomNom(db.one('personne', { id: holderOf(db, puce) }));
      return puce.code && porteur ? { code: puce.code, porteur } : [];
    })
    .sort((a, b) => a.porteur.localeCompare(b.porteur, 'fr'));

const holderOf = (db: Db, { id: puce_id }: Row<'puce'>): string | null =>
  db.one('educatrice_puce', { puce_id })?.personne_id ?? db.one('personne', { puce_id })?.id ?? null;
