import { etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';

/** Her file is closed, though nobody may have ended her agreement. */
export const hasLeft = ({ statut }: Row<'personne'>): boolean =>
  statut === etat.inactif || statut === etat.archive;

/**
 * Tells whether a child has left by a day: nobody need end her agreement. Files that are closed without a date count from
 * today on; what was before stays.
 */
export function departures(db: Pick<Db, 'all'>): (id: string | null, date: Date | string) => boolean {
  const firstDaysAway = new Map(
    db
      .all(
        'personne',
        sql`personne_type_id = ${typePersonne.enfant}
          AND (date_depart IS NOT NULL OR statut IN ${[etat.inactif, etat.archive, etat.supprime]})`,
      )
      .map(({ id, date_depart }) => [id, date_depart ? day(1, date_depart) : day()]),
  );
  return (id, date) => {
    const firstDayAway = firstDaysAway.get(id);
    return !!firstDayAway && firstDayAway <= day(0, date);
  };
}

/**
 * Tells whether a child is still to come: her file is made days before, and her agreement may begin with it. One that had
 * ended when she came is of an earlier stay.
 */
export function arrivals(
  db: Pick<Db, 'all'>,
  start: Date | string,
): (contrat: Row<'contrat'>, date: Date | string) => boolean {
  const firstDays = new Map(
    db
      .all('personne', sql`personne_type_id = ${typePersonne.enfant} AND date_embauche >= ${day(1, start)}`)
      .map(({ id, date_embauche }) => [id, day(0, date_embauche!)]),
  );
  return ({ personne_id, date_fin }, date) => {
    const firstDay = firstDays.get(personne_id);
    return !!firstDay && day(0, date) < firstDay && !(date_fin && date_fin < firstDay);
  };
}
