import { etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { estAVenir, estFerme, estPartie } from '#domain/rules/arriveeDepart';
import type { Db } from '../db.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';

/** Few write down a last day: that on which her file was closed is kept, until she is back. */
export function retenirFermeture(db: Db, row: Row<'personne'>, old: Row<'personne'>): void {
  if (!estFerme(row)) db.prepare('DELETE FROM _cloture WHERE personne_id = ?').run(row.id);
  else if (!estFerme(old))
    db.prepare('INSERT OR REPLACE INTO _cloture (personne_id, date) VALUES (?, ?)').run(row.id, day());
}

/** The last days of those whose files were closed without one, or with that of an earlier stay. */
export const fermetures = (db: Pick<Db, 'prepare'>): ReadonlyMap<string | null, string> =>
  new Map(
    db
      .prepare(
        `SELECT c.* FROM _cloture c JOIN personne p ON p.id = c.personne_id
          WHERE p.date_depart IS NULL OR p.date_depart < p.date_embauche`,
      )
      .all()
      .map(({ personne_id, date }) => [String(personne_id), String(date)]),
  );

/** Every child who was registered. Until when she comes only her dates tell: ask `departures`, never the status. */
export const enfantInscrit = sql`personne_type_id = ${typePersonne.enfant} AND statut IS NOT ${etat.nouveau}`;

/**
 * Tells whether a child is away for good, or until she comes back: nobody need end her agreement. Whoever asks about one
 * names her: a house has thousands who have left.
 */
export function departures(
  db: Pick<Db, 'all' | 'prepare'>,
  personneId?: string | null,
): (id: string | null, date: Date | string) => boolean {
  const today = day();
  const leaving = new Map(
    db
      .all(
        'personne',
        sql`personne_type_id = ${typePersonne.enfant} AND (date_depart IS NOT NULL OR statut <> ${etat.actif})
          AND id = ifnull(${personneId}, id)`,
      )
      .map((enfant) => [enfant.id, enfant]),
  );
  const fermeesLe = leaving.size ? fermetures(db) : new Map<string, string>();
  return (id, date) => {
    const enfant = leaving.get(id);
    const fermeture = fermeesLe.get(id);
    // Nobody awaits her any more on the day itself.
    return !!enfant && estPartie(enfant, date, { today, fermeture: fermeture === today ? null : fermeture });
  };
}

/**
 * Tells whether a child is still to come: her file is made days before, and her agreement may begin with it. One that had
 * ended when she came is of an earlier stay, and so are the days before she was last there.
 */
export function arrivals(
  db: Pick<Db, 'all'>,
  start: Date | string,
): (contrat: Row<'contrat'>, date: Date | string) => boolean {
  const coming = new Map(
    db
      .all('personne', sql`personne_type_id = ${typePersonne.enfant} AND date_embauche >= ${day(1, start)}`)
      .map((enfant) => [enfant.id, enfant]),
  );
  const lastDays = new Map<string | null, string>();
  const lastDayBefore = (id: string | null, arrivee: string) => {
    const known = lastDays.get(id);
    if (known !== undefined) return known;
    const before = sql`personne_id = ${id} AND start_time < ${arrivee} ORDER BY start_time DESC LIMIT 1`;
    const last = db.all('presence_histo', before)[0]?.start_time ?? '';
    lastDays.set(id, last);
    return last;
  };
  return ({ personne_id, date_fin }, date) => {
    const enfant = coming.get(personne_id);
    if (!enfant || !estAVenir(enfant, date)) return false;
    const arrivee = day(0, enfant.date_embauche!);
    return !(date_fin && date_fin < arrivee) && day(0, date) > lastDayBefore(personne_id, arrivee);
  };
}
