import { DateTime } from 'luxon';

/** The days that a report on the current month covers: from its first to the one before its last. */
export function moisEnCours(today: Date) {
  const month = DateTime.fromJSDate(today);
  return {
    dateDebut: month.startOf('month').toISODate()!,
    dateFin: month.endOf('month').minus({ days: 1 }).toISODate()!,
  };
}
