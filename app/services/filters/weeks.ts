import { plusDays } from '#domain/rules/cycle';
import { getMonday } from '../../common/dates.ts';

export interface WeekMode {
  /** One day at a time, in the place of weeks. */
  readonly oneDayMode: boolean;
  /** Length of a week that is shown, from its Monday. */
  readonly days: number;
  /** False: single days skip Saturday and Sunday. */
  readonly weekend: boolean;
}

export interface Range {
  readonly start: Date;
  readonly end: Date;
}

/** The day itself, or its week. */
export function rangeOf(date: Date, { oneDayMode, days }: WeekMode): Range {
  const start = oneDayMode ? new Date(date) : getMonday(date);
  return { start, end: oneDayMode ? new Date(date) : plusDays(start, days - 1) };
}

/** The next day or week, or with -1 the one before. */
export function step(date: Date, direction: 1 | -1, { oneDayMode, weekend }: WeekMode): Date {
  if (!oneDayMode) return plusDays(date, 7 * direction);
  let next = plusDays(date, direction);
  while (!weekend && [0, 6].includes(next.getDay())) next = plusDays(next, direction);
  return next;
}
