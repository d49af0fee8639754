import { dayNumber, daysBetween as allBetween, isoDay, type Moment } from '#domain/rules/cycle';
import { refuse } from './errors.ts';

const pad = (n: number) => String(n).padStart(2, '0');

/** The one form of a date-time in the database and in answers: local, 19 characters, no zone, no fraction. */
export const localTime = (d: Date): string =>
  `${isoDay(d)}T${pad(d.getHours())}:${pad(d.getMinutes())}:${pad(d.getSeconds())}`;

export const now = (): string => localTime(new Date());

/** Midnight of today, or of the day so many days away. */
export function day(offset = 0, from: Date | string = new Date()): string {
  // Long lists ask it of each of their rows.
  if (!offset && typeof from === 'string' && from.length === 19) return `${from.slice(0, 10)}T00:00:00`;
  // A plain day would be read as midnight in Greenwich, which is the evening before.
  const d = new Date(typeof from === 'string' && from.length === 10 ? `${from}T00:00` : from);
  return localTime(new Date(d.getFullYear(), d.getMonth(), d.getDate() + offset));
}

/** Midnight of the Monday of this week, or of the week of a day. */
export const monday = (from: Date | string = day()): string =>
  day(-((new Date(day(0, from)).getDay() + 6) % 7), from);

/** A date at a time of day, given as `15:30` or by another date-time. */
export const at = (date: string, time: string): string =>
  `${date.slice(0, 10)}T${time.slice(-8).padEnd(8, ':00')}`;

/** The time of day in a date-time, as people write it: "15:30"; nothing for none. */
export const timeIn = (moment: string | null | undefined): string => moment?.slice(11, 16) ?? '';

const written = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d)(?::(\d\d))?(?:\.\d+)?)?$/;

/** What a client sends (UTC with milliseconds, a local time or a plain day) as a local date-time; undefined when it is none. */
export function readTime(value: string): string | undefined {
  const text = value.trim();
  const parts = written.exec(text);
  if (!parts && !/^\d{4}-\d\d-\d\dT.*(Z|[+-]\d\d:?\d\d)$/i.test(text)) return undefined;
  const date = new Date(parts ? `${parts[1]}T${parts[2] ?? '00:00'}:${parts[3] ?? '00'}` : text);
  if (Number.isNaN(date.getTime())) return undefined;
  // JavaScript takes 31 February for 3 March.
  if (parts && !new Date(parts[1]!).toISOString().startsWith(parts[1]!)) return undefined;
  return localTime(date);
}

const longestPeriod = 10 * 366;

/** The days from one to another, both included. A question about centuries would hold up everybody else's. */
export function daysBetween(first: Moment, last: Moment): Date[] {
  if (dayNumber(last) - dayNumber(first) > longestPeriod)
    refuse('La période est trop longue : dix ans au plus.');
  return allBetween(first, last);
}

const duration = /^(-)?P(?:(\d+)D)?(?:T(?:(\d+)H)?(?:(\d+)M)?(?:(\d+)(?:\.\d+)?S)?)?$/;

/** Seconds of an ISO 8601 duration such as `PT8H30M`; undefined when it is none. */
export function seconds(value: string): number | undefined {
  const m = duration.exec(value);
  if (!m) return undefined;
  const [days, hours, minutes, rest] = m.slice(2).map((part) => Number(part ?? 0)) as [
    number,
    number,
    number,
    number,
  ];
  return (m[1] ? -1 : 1) * (((days * 24 + hours) * 60 + minutes) * 60 + rest);
}

/** A minute of the day as people write it. */
export const clock = (minute: number): string => `${pad(Math.floor(minute / 60))}:${pad(minute % 60)}`;

export function isoDuration(total: number): string {
  const left = Math.abs(total);
  const parts = [Math.floor(left / 3600), Math.floor(left / 60) % 60, left % 60];
  const text = parts.map((n, i) => (n ? `${n}${'HMS'[i]}` : '')).join('');
  return `${total < 0 ? '-' : ''}PT${text || '0S'}`;
}
