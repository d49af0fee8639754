import { statutMetFin } from '#domain/rules/arriveeDepart';
import { departures, enfantInscrit } from '../personnes/departs.ts';
import { check } from '../check.ts';
import type { Db } from '../db.ts';
import { joursEntente, joursFermes, type JourPrevu } from './ententes.ts';
import { sql } from '../sql.ts';
import { day, daysBetween } from '../time.ts';

const place = {
  installationId: 'integer?',
  mfId: 'text?',
  paramDateDebut: 'date',
  paramDateFin: 'date?',
} as const;
/** Group and place of a day: those of its week, else of the agreement. */
export const lieuOf = ({ semaine, contrat }: JourPrevu) => ({
  mf_id: semaine.mf_id ?? contrat.mf_id,
  installation_id: semaine.installation_id ?? contrat.installation_id,
});

/**
 * The children of a place: those who have an agreement there in the period, and those whose file names it. Nobody is
 * expected while the house is closed.
 */
export function enfantsOf(db: Db, query: unknown) {
  const { installationId, mfId, paramDateDebut: start, paramDateFin } = check(query, place);
  const end = paramDateFin ?? start;
  const fits = (lieu: { mf_id: string | null; installation_id: number | null }) =>
    (!installationId || lieu.installation_id === installationId) && (!mfId || lieu.mf_id === mfId);
  const closed = joursFermes(db);
  const jours = Map.groupBy(
    joursEntente(db, start, end).map((jour) =>
      closed.has(jour.date) ? { ...jour, code: '' as const } : jour,
    ),
    ({ contrat }) => contrat.personne_id,
  );
  const dates = daysBetween(day(0, start), end).map((date) => day(0, date));
  const isGone = departures(db);
  return db
    .all('personne', sql`${enfantInscrit} ORDER BY sortable(nom), sortable(prenom)`)
    .map((enfant) => ({ enfant, jours: jours.get(enfant.id) ?? [], dates }))
    .filter(
      ({ enfant, jours: own }) =>
        own.some((jour) => fits(lieuOf(jour))) ||
        (!statutMetFin(enfant) && fits(enfant) && !isGone(enfant.id, dates[0]!)),
    );
}
