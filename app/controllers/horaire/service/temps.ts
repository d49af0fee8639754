import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import type { Where } from '#domain/entities/where';
import { dayNumber } from '#domain/rules/cycle';
import { getDuree, isPauseTropLongue } from '#domain/rules/durees';
import { onDay } from '#kit/fields/onDay';
import { writeTime } from '#kit/fields/write';

export type Ft = Entity<'presence_ft'>;
export type Horaire = Entity<'horaire'>;
export type Puce = Entity<'presence_histo'>;

export interface Periode {
  readonly start: Date;
  readonly end: Date;
}

/** Attendance goes on with the children's days, and with what their parents have noted, when the network is gone. */
export const horairesEmployes: Where<'horaire'> = {
  not: { personne: { personne_type_id: typePersonne.enfant } },
};

/** "08:00 - 16:30"; who is still there has no end. */
export const plage = (debut: Date | null, fin: Date | null): string =>
  fin ? `${writeTime(debut)} - ${writeTime(fin)}` : writeTime(debut);

/** "lun. 05" */
const weekday = new Intl.DateTimeFormat('fr-CA', { weekday: 'short' });
export const jourCourt = (date: Date): string =>
  `${weekday.format(date)} ${String(date.getDate()).padStart(2, '0')}`;

/** The hours of models and planned rows stand on this day. */
export const heureDeDuree = (duration: string | null): Date | null => onDay(new Date(2000, 0, 1), duration);

/** Whole minutes of a timesheet row or a badge presence; none while a time is missing. */
export const minutesFt = ({ debut, fin, pause_non_remu }: Pick<Ft, 'debut' | 'fin' | 'pause_non_remu'>) =>
  getDuree(debut, fin, pause_non_remu);
export const minutesPuce = ({ start_time, end_time }: Pick<Puce, 'start_time' | 'end_time'>) =>
  getDuree(start_time, end_time);

export const somme = <T>(rows: readonly T[], minutes: (row: T) => number): number =>
  rows.reduce((sum, row) => sum + minutes(row), 0);

/** Day after day, each in the order of its hours: only the time of day of a start counts. */
export const parHeure = <T extends { readonly start_time: Date | null; readonly debut: Date | null }>(
  rows: readonly T[],
): T[] =>
  rows
    .map((row) => ({ row, day: row.start_time ? dayNumber(row.start_time) : 0, hour: writeTime(row.debut) }))
    .sort((a, b) => a.day - b.day || a.hour.localeCompare(b.hour))
    .map(({ row }) => row);

export const refusPause = ({ debut, fin, pause }: Pick<Horaire, 'debut' | 'fin' | 'pause'>): string | null =>
  isPauseTropLongue(debut, fin, pause) ? 'Plus longue que le quart.' : null;

/** A pause in decimal hours as `00:45`, without its sign. */
export function getPauseFormatHour(pause: number | null | undefined): string {
  const minutes = Math.round(Math.abs(pause ?? 0) * 60);
  return [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0')).join(':');
}

/** The reverse: `00:45` gives 0.75. */
export function getPauseFormatDecimal(time: string | null | undefined): number {
  const [hours = 0, minutes = 0] = (time || '0:0').split(':').map(Number);
  return hours + minutes / 60;
}

/** A name in little room. */
export const abrege = (text: string | null | undefined): string =>
  text && text.length > 20 ? `${text.slice(0, 20)}...` : (text ?? '');
