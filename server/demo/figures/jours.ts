import type { Row } from '#domain/entities/index';
import { day, type Demo } from '../../demo.ts';

export const workdays = ['lundi', 'mardi', 'mercredi', 'jeudi', 'vendredi'] as const;
type Workday = (typeof workdays)[number];

/** The same hours on each of these days. */
export const hoursOfWeek = (
  debut: string,
  fin: string,
  days: readonly Workday[] = workdays,
): Record<string, string> =>
  Object.fromEntries(
    days.flatMap((name) => [
      [`${name}_debut`, debut],
      [`${name}_fin`, fin],
    ]),
  );

/** When an employee can work. */
export const availableOn = (
  days: readonly Workday[],
  debut = 'PT7H',
  fin = 'PT18H',
): Partial<Row<'educatrice'>> => ({
  ...Object.fromEntries(workdays.map((name) => [name, days.includes(name) ? 1 : 0])),
  ...hoursOfWeek(debut, fin, days),
  samedi: 0,
  dimanche: 0,
});

/** Who starts the demonstration on a weekend finds somebody in every house. */
export const beginsOnWeekend = (): boolean => [0, 6].includes(new Date().getDay());

/** Neither weekend nor public holiday. */
export function isWorkday(d: Pick<Demo, 'one'>, date: string): boolean {
  const weekday = new Date(date).getDay();
  return weekday > 0 && weekday < 6 && !d.one('ferie', { date_ferie: day(0, date) });
}

/** The workday so many days away, or the last one before it. */
export function workday(d: Pick<Demo, 'one'>, offset: number): string {
  let date = day(Math.floor(offset));
  while (!isWorkday(d, date)) date = day(-1, date);
  return date;
}
