import { getDuree } from '#domain/rules/durees';
import { messagePause } from '#domain/rules/feuilleTemps';
import { timeOf, toTime } from '#kit/fields/write';
import {
  type Ft,
  getPauseFormatDecimal,
  getPauseFormatHour,
  heureDeDuree,
  minutesFt,
} from '../service/temps.ts';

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

/** As a row of the timesheet holds them. */
const ftDe = (heures: Heures): Pick<Ft, 'debut' | 'fin' | 'pause_non_remu'> => ({
  debut: heureDeDuree(heures.debut),
  fin: heureDeDuree(heures.fin),
  pause_non_remu: pauseNonRemu(heures),
});

/** Minutes between start and end, less the pause. */
export const dureeHeures = (heures: Heures): number => minutesFt(ftDe(heures));

/** What is wrong with some hours, if anything. */
export function validate(heures: Heures): string | null {
  const ft = ftDe(heures);
  const total = getDuree(ft.debut, ft.fin);
  if (total < 0) return "L'heure de début doit être plus petite ou égale à l'heure de fin";
  if (!ft.debut) return "L'heure de début est manquante.";
  if (!ft.fin) return "L'heure de fin est manquante.";
  if (heures.pausesign > 0 && minutesFt(ft) <= 0) return messagePause;
  return total ? null : 'Le total des heures doit être supérieur à zéro.';
}
