import { toTime, writeTime } from './write.ts';

/**
 * A day at another moment's time of day, or at one that a field gives, as "PT8H30M": what the clocks show there, also on the
 * days when they change.
 */
export function onDay(day: Date, time: Date | string): Date;
export function onDay(day: Date, time: Date | string | null | undefined): Date | null;
export function onDay(day: Date, time: Date | string | null | undefined): Date | null {
  if (!time) return null;
  const [hours, minutes] = (time instanceof Date ? writeTime(time) : toTime(time)).split(':').map(Number);
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), hours, minutes);
}
