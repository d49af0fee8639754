import { writeDate } from '#kit/fields/write';

/** The days that a report on the current month covers: from its first to the one before its last. */
export function moisEnCours(today: Date) {
  return {
    dateDebut: writeDate(new Date(today.getFullYear(), today.getMonth(), 1)),
    dateFin: writeDate(new Date(today.getFullYear(), today.getMonth() + 1, -1)),
  };
}
