import type { Row } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import type { Db } from '../db.ts';
import { lienAvec, lier, type Permission } from '../partenaires/liens.ts';
import { timeIn } from '../time.ts';

/** Boards that are the reader of a door, by `type` of `tableau`. */
export const typePorte = 2;

/** Tells a door's controller who may come in: it knows nobody else, until it is told anew. Gives what went wrong. */
export function synchroniserPorte(db: Db, tableau_id: number): string | undefined {
  const porte = db.one('tableau', { id: tableau_id, type: typePorte });
  if (!porte) return "Cette porte n'existe plus.";
  if (db.one('tableau_panne', { tableau_id }))
    return `« ${porte.description} » ne répond pas : les permissions n'ont pas été mises à jour.`;
  const permissions = db
    .all('horaire_installation', { tableau_id })
    .flatMap((modele) =>
      db
        .all('horaire_installation_puce', { horaire_installation_id: modele.id })
        .flatMap(({ puce_id }) => permission(modele, db.one('puce', { id: puce_id })) ?? []),
    );
  lier(db, 'porte', permissions, tableau_id);
  return undefined;
}

function permission(modele: Row<'horaire_installation'>, puce?: Row<'puce'>): Permission | undefined {
  const [debut, fin] = [modele.debut, modele.fin].map(timeIn);
  if (!puce?.code || !debut || !fin) return undefined;
  return { code: puce.code, jours: weekdays.filter((jour) => modele[jour]), debut, fin };
}

/** What the controller says when a badge is held to its reader. */
export function ouvre(db: Db, tableau_id: number, code: string, date: string): boolean {
  const [time, day] = [timeIn(date), weekdays[new Date(date).getDay()]!];
  const known = lienAvec(db, 'porte', tableau_id) ?? [];
  return known.some(
    (one) => one.code === code && one.jours.includes(day) && one.debut <= time && time <= one.fin,
  );
}
