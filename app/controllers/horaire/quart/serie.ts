import { dayNumber, daysBetween, plusDays } from '#domain/rules/cycle';

export const joursOuvrables = [
  { id: 'lundi', label: 'L', nom: 'Lundi' },
  { id: 'mardi', label: 'Ma', nom: 'Mardi' },
  { id: 'mercredi', label: 'Me', nom: 'Mercredi' },
  { id: 'jeudi', label: 'J', nom: 'Jeudi' },
  { id: 'vendredi', label: 'V', nom: 'Vendredi' },
] as const;
type JourOuvrable = (typeof joursOuvrables)[number]['id'];

/** A shift that is made again on later days. */
export type Serie = Readonly<Record<JourOuvrable, boolean>> & {
  /** Its last day, included. */
  readonly fin: Date | null;
  /** The days move on by one each week, and from Friday to Monday. */
  readonly rotation: boolean;
};

export const nouvelleSerie = (fin: Date): Serie => ({
  fin,
  rotation: false,
  lundi: true,
  mardi: true,
  mercredi: true,
  jeudi: true,
  vendredi: true,
});

/** Whether a shift of the series stands on a date; weeks run from Sunday to Saturday. */
export function valideJour(serie: Serie, first: Date, date: Date): boolean {
  const weekday = date.getDay();
  if (weekday === 0 || weekday === 6) return false;
  const sunday = (day: Date) => dayNumber(day) - day.getDay();
  const weeks = (sunday(date) - sunday(first)) / 7;
  const shifted = serie.rotation ? (((weekday - 1 - weeks) % 5) + 5) % 5 : weekday - 1;
  return serie[joursOuvrables[shifted]!.id];
}

/** The days after the first one on which the shift is made again. */
export const joursSuivants = (serie: Serie | null, first: Date | null): Date[] =>
  serie?.fin && first
    ? daysBetween(plusDays(first, 1), serie.fin).filter((date) => valideJour(serie, first, date))
    : [];
