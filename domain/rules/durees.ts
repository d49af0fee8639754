import type { Moment } from './cycle.ts';

/**
 * Minutes between two times of day, less the unpaid pause in decimal hours; a negative pause adds time. Days don't
 * count, so an end after midnight gives a negative length. Without a start or an end there is no length.
 */
export function getDuree(debut: Moment | null, fin: Moment | null, pause?: number | null): number {
  if (!debut || !fin) return 0;
  const [start, end] = [new Date(debut), new Date(fin)];
  const minutes = (end.getHours() - start.getHours()) * 60 - start.getMinutes() + end.getMinutes();
  return exact(minutes - (pause ?? 0) * 60);
}

/** Minutes without the dust of binary fractions: 33 of them are 0.55 hours, and ten hours at 1.1 are eleven. */
export const exact = (minutes: number): number => Math.round(minutes * 1000) / 1000;

interface Heures {
  readonly debut: Moment | null;
  readonly fin: Moment | null;
}

/** Whether two shifts of one day are at the same hours; without hours, one is about the whole day. */
export function seTouchent(a: Heures, b: Heures): boolean {
  if (!a.debut || !a.fin || !b.debut || !b.fin) return true;
  return getDuree(a.debut, b.fin) > 0 && getDuree(b.debut, a.fin) > 0;
}

/** `65` gives "1h05", `-120` "-2h". */
export function toHH_MM(minutes: number): string {
  const length = Math.round(Math.abs(minutes));
  const rest = length % 60 ? String(length % 60).padStart(2, '0') : '';
  return `${minutes < 0 ? '-' : ''}${Math.floor(length / 60)}h${rest}`;
}
