import type { Moment } from './cycle.ts';

/**
 * Whole minutes between two times of day, less the unpaid pause; a negative pause adds time. Days don't count, so an end
 * after midnight gives a negative length. Without a start or an end there is no length.
 */
export function getDuree(debut: Moment | null, fin: Moment | null, pause?: number | null): number {
  if (!debut || !fin) return 0;
  const [start, end] = [new Date(debut), new Date(fin)];
  const minutes = (end.getHours() - start.getHours()) * 60 - start.getMinutes() + end.getMinutes();
  return minutes - getPause(pause);
}

/** Pauses are decimal hours: 40 minutes are typed as 0.67, and shown as 40 minutes again. */
const getPause = (hours: number | null | undefined): number => Math.round((hours ?? 0) * 60);

interface Heures<M extends Moment = Moment> {
  readonly debut: M | null;
  readonly fin: M | null;
}

/** Minutes of a planned shift, less its unpaid pause. One that ends before it begins ends on the next day. */
export function minutesQuart({ debut, fin, pause }: Heures & { readonly pause: number | null }): number {
  if (!debut || !fin) return 0;
  const minutes = getDuree(debut, fin);
  return (minutes < 0 ? minutes + 24 * 60 : minutes) - getPause(pause);
}

/** Whoever types minutes where hours are meant would plan less than nothing, or owe time. */
export const isPauseTropLongue = (debut: Moment | null, fin: Moment | null, pause: number | null): boolean =>
  !!debut && !!fin && (pause ?? 0) > 0 && minutesQuart({ debut, fin, pause }) <= 0;

/** Whether two shifts of one day are at the same hours; without hours, one is about the whole day. */
export function seTouchent(a: Heures, b: Heures): boolean {
  if (!a.debut || !a.fin || !b.debut || !b.fin) return true;
  return getDuree(a.debut, b.fin) > 0 && getDuree(b.debut, a.fin) > 0;
}

/** Cuts a shift at the hours of another one that touches it: what both have, and what is left before and after. */
export function couper<M extends Moment>(quart: Heures<M>, autre: Heures<M>) {
  const [before, after] = [
    { debut: quart.debut, fin: autre.debut },
    { debut: autre.fin, fin: quart.fin },
  ];
  const lasts = ({ debut, fin }: Heures) => getDuree(debut, fin) > 0;
  const commun = {
    debut: lasts(before) ? autre.debut : quart.debut,
    fin: lasts(after) ? autre.fin : quart.fin,
  };
  return { commun, restes: [before, after].filter(lasts) };
}

/** Whether a shift takes the better part of another one of its day. */
export function prendSurtout(pris: Heures, quart: Heures): boolean {
  const { debut, fin } = couper(quart, pris).commun;
  return seTouchent(quart, pris) && 2 * getDuree(debut, fin) >= getDuree(quart.debut, quart.fin);
}

/** `65` gives "1h05", `-120` "-2h". */
export function toHH_MM(minutes: number): string {
  const length = Math.round(Math.abs(minutes));
  const rest = length % 60 ? String(length % 60).padStart(2, '0') : '';
  return `${minutes < 0 ? '-' : ''}${Math.floor(length / 60)}h${rest}`;
}
