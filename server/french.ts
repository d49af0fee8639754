import type { Entity } from '#domain/entities/index';
import { writeDay } from '#kit/fields/write';

/** "Zofia est arrivée." */
export const accord = (personne: Pick<Entity<'personne'>, 'sexe'> | undefined): 'e' | '' =>
  personne?.sexe === 'F' ? 'e' : '';

/** A time of day, or that of a date-time: "7 h", "15 h 30". */
export function heure(time: string): string {
  const [hours, minutes] = time.slice(time.indexOf('T') + 1).split(':');
  return `${Number(hours)} h${minutes === '00' ? '' : ` ${minutes}`}`;
}

/** "2027-07-05 à 15:30"; nothing for none. */
export const moment = (time: string | null | undefined): string =>
  time?.slice(0, 16).replace('T', ' à ') ?? '';

/** "1er juillet" */
export const jour = (day: string): string => writeDay(new Date(`${day.slice(0, 10)}T00:00`));

/** "du 5 au 9 juillet", "du 28 juin au 2 juillet", "le 24 décembre" */
export function duAu(first: string, last: string): string {
  if (first.slice(0, 10) === last.slice(0, 10)) return `le ${jour(first)}`;
  const from = first.slice(0, 7) === last.slice(0, 7) ? jour(first).split(' ')[0] : jour(first);
  return `du ${from} au ${jour(last)}`;
}
