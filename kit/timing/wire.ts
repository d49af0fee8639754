import { writeDate } from '../fields/write.ts';

/**
 * A local midnight means a day, and travels as that day: as an instant it would be the day before for a device in a
 * zone further east. So do the last moment of a day, which ends a period, and a time of day that somebody has read off a
 * clock. Any other time is an instant.
 */
export function toWire(time: Date, isTimeOfDay = false): Date | string {
  const isMidnight = (moment: Date) => moment.getTime() === new Date(moment).setHours(0, 0, 0, 0);
  const isDay = isMidnight(time) || isMidnight(new Date(time.getTime() + 1));
  if (!(isDay || isTimeOfDay) || Number.isNaN(time.getTime())) return time;
  return `${writeDate(time)}T${time.toTimeString().slice(0, 8)}`;
}

/** The same as the text that stands in addresses and JSON. */
export function wireText(time: Date, isTimeOfDay = false): string {
  const sent = toWire(time, isTimeOfDay);
  return typeof sent === 'string' ? sent : sent.toISOString();
}
