import { plusDays } from '#domain/rules/cycle';

/** How far a change of a day reaches; days of the calendar, Saturdays and Sundays included. */
export const durees = {
  day: [
    { id: 'one', text: '1 jour', court: '1J', jours: 1 },
    { id: 'twoDays', text: '2 jours', court: '2J', jours: 2 },
    { id: 'threeDays', text: '3 jours', court: '3J', jours: 3 },
    { id: 'fourDays', text: '4 jours', court: '4J', jours: 4 },
    { id: 'fiveDays', text: '5 jours', court: '5J', jours: 5 },
  ],
  week: [
    { id: 'oneWeek', text: '1 sem.', court: '1 sem.', jours: 7 },
    { id: 'twoWeeks', text: '2 sem.', court: '2 sem.', jours: 14 },
    { id: 'threeWeeks', text: '3 sem.', court: '3 sem.', jours: 21 },
    { id: 'fourWeeks', text: '4 sem.', court: '4 sem.', jours: 28 },
  ],
  /** Up to a date. */
  other: [],
} as const;

export type Mode = keyof typeof durees;
export type Duree = (typeof durees)['day' | 'week'][number];

/** The last of some days that begin on a date. */
export const dernierJour = (debut: Date, jours: number): Date => plusDays(debut, jours - 1);
