import { timeOf, toTime } from '#kit/fields/write';
import { getPauseFormatDecimal, getPauseFormatHour } from '../service/temps.ts';
import type { Ft } from '../service/temps.ts';

/** Hours of a day while they are edited; nothing is written before they are saved. Times as `PT8H30M`. */
export interface Heures {
  readonly id: number;
  readonly debut: string | null;
  readonly fin: string | null;
  /** Its length alone. */
  readonly pause: string | null;
  /** -1: the pause adds time. */
  readonly pausesign: 1 | -1;
  readonly note_employe: string | null;
  /** The stored row that it stands for. */
  readonly presenceFtId?: number;
  /** Submitted or approved: only the note can change. */
  readonly locked: boolean;
}

/** Decimal hours as a length of time. */
const pauseDe = (hours: number | null): string => {
  const [h, m] = getPauseFormatHour(hours).split(':').map(Number);
  return `PT${h}H${m}M`;
};
const signOf = (hours: number | null) => ((hours ?? 0) < 0 ? -1 : 1);

export const heuresDe = (ft: Ft): Omit<Heures, 'id'> => ({
  debut: timeOf(ft.debut),
  fin: timeOf(ft.fin),
  pause: pauseDe(ft.pause_non_remu),
  pausesign: signOf(ft.pause_non_remu),
  note_employe: ft.note_employe,
  presenceFtId: ft.id!,
  locked: !!(ft.approuve_cpe || ft.approuve_employe),
});

export const nouvellesHeures = (
  debut: Date | null,
  fin: Date | null,
  pause: number | null = 0,
): Omit<Heures, 'id'> => ({
  debut: timeOf(debut),
  fin: timeOf(fin),
  pause: pauseDe(pause),
  pausesign: signOf(pause),
  note_employe: null,
  locked: false,
});

/** Decimal hours, signed. */
export const pauseNonRemu = ({ pause, pausesign }: Pick<Heures, 'pause' | 'pausesign'>): number =>
  getPauseFormatDecimal(toTime(pause)) * pausesign || 0;

const minutesOf = (time: string | null): number | null =>
  time ? Math.round(getPauseFormatDecimal(toTime(time)) * 60) : null;

/** Minutes between start and end, less the pause. */
export const dureeHeures = (heures: Heures): number =>
  (minutesOf(heures.fin) ?? 0) - (minutesOf(heures.debut) ?? 0) - Math.round(pauseNonRemu(heures) * 60);

/** What is wrong with some hours, if anything. */
export function validate({ debut, fin, pause, pausesign }: Heures): string | null {
  const [start, end] = [minutesOf(debut), minutesOf(fin)];
  if (start !== null && end !== null && start > end)
    return "L'heure de début doit être plus petite ou égale à l'heure de fin";
  if (start === null) return "L'heure de début est manquante.";
  if (end === null) return "L'heure de fin est manquante.";
  if (pausesign > 0 && (minutesOf(pause) ?? 0) >= end - start)
    return 'Le temps de pause est supérieur ou égal au total du temps inscrit.';
  return start === end ? 'Le total des heures doit être supérieur à zéro.' : null;
}
