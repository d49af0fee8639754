import { plusDays } from '#domain/rules/cycle';

/** As calendars name them, from January on. */
export const mois = [
  'Janv.',
  'Fév.',
  'Mars',
  'Avril',
  'Mai',
  'Juin',
  'Juil.',
  'Août',
  'Sept.',
  'Oct.',
  'Nov.',
  'Déc.',
] as const;

/** Monday of the date's week, at the same time of day. */
export const getMonday = (date: Date): Date => plusDays(date, -((date.getDay() + 6) % 7));

export interface FiscalYear {
  /** Its first calendar year. */
  readonly year: number;
  readonly description: string;
  readonly currentYear: boolean;
  readonly yearOrder: number;
}

/** The current fiscal year, which begins on 1 April, and the five before it. */
export function getYearParameter(today = new Date()): FiscalYear[] {
  const first = today.getMonth() >= 3 ? today.getFullYear() : today.getFullYear() - 1;
  return Array.from({ length: 6 }, (_, yearOrder) => {
    const year = first - yearOrder;
    return { year, description: `${year}-${year + 1}`, currentYear: yearOrder === 0, yearOrder };
  });
}
