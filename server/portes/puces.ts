import { etat } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { notFound, refuse } from '../errors.ts';
import { type Sql, sql } from '../sql.ts';

/** Kinds of badges. */
export const attendance = 1;
export const access = 2;

/** A badge as lists show it. */
export const written = ({ id, code, date_inventaire }: Row<'puce'>) => ({
  id,
  name: code,
  date: date_inventaire,
});

/** Makes sure that a badge can be given to this person: it is of the right kind, and nobody else's who still comes. */
export function claim(db: Db, personneId: string, id: number, kind: number): void {
  const puce = db.one('puce', { id }) ?? notFound("Cette puce n'existe plus.");
  if ((puce.type_puce ?? attendance) !== kind)
    refuse("Cette puce n'est pas du bon type. Choisissez-en une autre.");
  if (!db.one('personne', { id: personneId })) notFound('Personne inconnue.');
  const others = othersWith(db, personneId, id);
  if (others.some(stillComes)) refuse(isTaken);
  if (others.length) takeBack(db, id);
}

export const isTaken = 'Cette puce est déjà associée à une autre personne. Choisissez-en une autre.';
export const stillComes = ({ statut }: Row<'personne'>): boolean => statut !== etat.archive;

/** Who else has a badge. */
export function othersWith(db: Db, personneId: string, puce_id: number): Row<'personne'>[] {
  const ids = [...db.all('personne', { puce_id }).map(({ id }) => id), ...holdersOf(db, puce_id)];
  return db.all('personne', { id: ids.filter((id) => id !== personneId) });
}

/**
 * Whoever has left for good gives her badge back, and what it opened does not go over to the next holder, who may have it
 * already.
 */
export function takeBack(db: Db, puce_id: number, next?: string): void {
  db.remove('horaire_installation_puce', { puce_id });
  db.remove('educatrice_puce', { puce_id });
  for (const { id } of db.all('personne', { puce_id }))
    if (id !== next) db.save('personne', { id, puce_id: null });
}

const holdersOf = (db: Db, puce_id: number) =>
  db.all('educatrice_puce', { puce_id }).map(({ personne_id }) => personne_id);

export function give(db: Db, personneId: string, id: number, kind: number): void {
  claim(db, personneId, id, kind);
  db.save('personne', { id: personneId, puce_id: id });
}

/** A model with its days as `IsLundi` to `IsDimanche`. */
export const withDays = ({ jours, ...modele }: ReturnType<typeof modelesOf>[number]) => ({
  ...modele,
  ...Object.fromEntries(Object.entries(jours).map(([jour, open]) => [`Is${jour}`, open])),
});

/** The access models that a badge carries, or all of them. */
export function modelesOf(db: Db, puceId?: number | null, where?: Sql) {
  const carried =
    puceId === undefined
      ? (where ?? sql`TRUE`)
      : sql`id IN (SELECT horaire_installation_id FROM horaire_installation_puce WHERE puce_id = ${puceId})`;
  return db.all('horaire_installation', carried).map((modele) => {
    const porte = db.one('tableau', { id: modele.tableau_id });
    return {
      HoraireInstallationId: modele.id,
      NomInstallation: db.one('installation', { id: porte?.installation_id ?? null })?.nom ?? null,
      NomPorte: porte?.description ?? null,
      Description: modele.description,
      Debut: modele.debut,
      Fin: modele.fin,
      jours: {
        Lundi: modele.lundi,
        Mardi: modele.mardi,
        Mercredi: modele.mercredi,
        Jeudi: modele.jeudi,
        Vendredi: modele.vendredi,
        Samedi: modele.samedi,
        Dimanche: modele.dimanche,
      },
    };
  });
}
