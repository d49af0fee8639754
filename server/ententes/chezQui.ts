import type { Db } from '../db.ts';
import { joursEntente, joursPrevus } from './ententes.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';

/**
 * The homes or groups in which a child is on a day, in their order: where her agreements expect her, then where she was
 * brought. Who comes on a day that nobody has planned comes to her usual one.
 */
export function chezQui(db: Db, personneId: string, date: string): (string | null)[] {
  const usual = db.one('personne', { id: personneId })?.mf_id ?? null;
  const planned = joursPrevus(db, date, date, personneId).map(
    ({ contrat, semaine }) => semaine.mf_id ?? contrat.mf_id,
  );
  const agreed = planned.length
    ? planned
    : joursEntente(db, date, date, personneId).map(({ contrat, semaine }) => contrat.mf_id ?? semaine.mf_id);
  const moved = db
    .all(
      'presence_lieu',
      sql`personne_id = ${personneId} AND date >= ${day(0, date)} AND date < ${day(1, date)} ORDER BY debut, id`,
    )
    .map(({ mf_id }) => mf_id);
  return [...(agreed.length ? agreed : [null]), ...moved].map((mf_id) => mf_id ?? usual);
}

/** The same for queries: whether a child is with a home on a day. */
export function addEstChez(db: Db): void {
  db.raw.function('est_chez', (mfId, personneId, date) =>
    Number(!!date && chezQui(db, String(personneId), String(date)).includes(String(mfId))),
  );
}
