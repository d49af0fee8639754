import { typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { departures } from '../personnes/priseEnCharge.ts';
import type { Db } from '../db.ts';
import { estPartie } from '../personnes/employes.ts';
import { now } from '../time.ts';

/** What a door does when a badge is held to its reader: it opens, or not, and remembers both. */
export function presenter(db: Db, tableau_id: number, code: string, date = now()): boolean {
  const puce = db.one('puce', { code });
  const personne_id = puce ? holderOf(db, puce) : null;
  const porteur = db.one('personne', { id: personne_id });
  // Whoever leaves may keep the badge in her pocket.
  const accepte =
    !!puce &&
    !(porteur && estPartie(porteur, date)) &&
    !(porteur?.personne_type_id === typePersonne.parent && !hasChildHere(db, porteur, date)) &&
    modelesOf(db, puce, tableau_id).some((modele) => isOpen(modele, date));
  db.save('acces_porte', { tableau_id, puce_id: puce?.id ?? null, personne_id, date, accepte });
  return accepte;
}

/** Who was taken off a child's contacts, or whose children have all left, comes to fetch nobody. */
function hasChildHere(db: Db, { id }: Row<'personne'>, date: string): boolean {
  const isGone = departures(db);
  return db.all('personne_lien', { personne_liee_id: id }).some((lien) => !isGone(lien.personne_id, date));
}

/** On these days, between these hours. */
export function isOpen(modele: Row<'horaire_installation'>, date: string): boolean {
  const time = date.slice(11, 16);
  const day = weekdays[new Date(date).getDay()]!;
  const [debut, fin] = [modele.debut, modele.fin].map((limit) => limit?.slice(11, 16));
  return !!modele[day] && !!debut && !!fin && debut <= time && time <= fin;
}

const modelesOf = (db: Db, { id: puce_id }: Row<'puce'>, tableau_id: number) =>
  db
    .all('horaire_installation_puce', { puce_id })
    .flatMap(({ horaire_installation_id: id }) => db.one('horaire_installation', { id, tableau_id }) ?? []);

const holderOf = (db: Db, { id: puce_id }: Row<'puce'>): string | null =>
  db.one('educatrice_puce', { puce_id })?.personne_id ?? db.one('personne', { puce_id })?.id ?? null;
