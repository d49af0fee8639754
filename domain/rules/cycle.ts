/** Dates in the applications, texts in the back-end. */
export type Moment = Date | string;

/** As the calendar numbers them, from 0. */
export const weekdays = ['dimanche', 'lundi', 'mardi', 'mercredi', 'jeudi', 'vendredi', 'samedi'] as const;
export type Weekday = (typeof weekdays)[number];
/** As people list them. */
export const fromMonday = [...weekdays.slice(1), weekdays[0]] as const;

/** Calendar days since 1970: dates are counted as the calendar shows them, whatever the clocks did meanwhile. */
export function dayNumber(moment: Moment): number {
  const date = typeof moment === 'string' ? new Date(moment) : moment;
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000;
}

/** `2026-03-05`: the day that the calendar shows. */
export const isoDay = (date: Date): string =>
  `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`;
const pad = (part: number, length = 2) => String(part).padStart(length, '0');

/** So many days later, at the same time of day. */
export function plusDays(moment: Moment, days: number): Date {
  const date = new Date(moment);
  date.setDate(date.getDate() + days);
  return date;
}

/** The same day of another month, or the last one of a month that has no such day: a month after 31 January. */
export function plusMonths(moment: Moment, months: number): Date {
  const date = new Date(moment);
  const day = date.getDate();
  date.setMonth(date.getMonth() + months);
  if (date.getDate() !== day) date.setDate(0);
  return date;
}

/** The days from one to another, both included, each at the first one's time of day. */
export function daysBetween(first: Moment, last: Moment): Date[] {
  const length = Math.max(0, dayNumber(last) - dayNumber(first) + 1);
  return Array.from({ length }, (_, offset) => plusDays(first, offset));
}

/**
 * The week of a cycle that a date falls in, from 1: the week that holds the start is the first, whatever day that is.
 * Agreements count their weeks from Monday (1), employees' schedules from Sunday (0). Before it there is none: 0.
 */
export function weekOfCycle(start: Moment, date: Moment, weeks: number, firstDay: 0 | 1): number {
  const weekStart = (day: number) => day - ((day + 4 - firstDay + 7) % 7);
  const passed = weekStart(dayNumber(date)) - weekStart(dayNumber(start));
  return weeks && passed >= 0 ? ((passed / 7) % weeks) + 1 : 0;
}
