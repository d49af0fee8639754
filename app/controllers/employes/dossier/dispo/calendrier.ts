import type { Disponibilite } from '#domain/rules/dispos';
import { mois } from '../../../../common/dates.ts';
import type { JourCalc } from '../../../../services/repositories/horaires.ts';
import { couleursDe } from '../../../horaire/service/couleurs.ts';

/** The month in the middle of the three that show. */
export interface Milieu {
  readonly year: number;
  /** From 0. */
  readonly month: number;
}

export function moved({ year, month }: Milieu, months: number): Milieu {
  const date = new Date(year, month + months);
  return { year: date.getFullYear(), month: date.getMonth() };
}

/** "Déc. - Janv. - Fév." */
export const getMonthDesc = (milieu: Milieu): string =>
  [-1, 0, 1].map((by) => mois[moved(milieu, by).month]).join(' - ');

/** Six weeks from the Monday before the first of the month on; null for the days of its neighbours. */
export function weeksOf({ year, month }: Milieu): (Date | null)[][] {
  const before = (new Date(year, month).getDay() + 6) % 7;
  return Array.from({ length: 6 }, (_, week) =>
    Array.from({ length: 7 }, (_, day) => {
      const date = new Date(year, month, 1 - before + week * 7 + day);
      return date.getMonth() === month ? date : null;
    }),
  );
}

type Horaire = Pick<
  JourCalc['horaires'][number],
  'horairecode_color' | 'horairecode_font_color' | 'horairecode_desc'
>;

interface Aspect {
  readonly ground: string;
  readonly ink: string;
  /** The same in words. */
  readonly text: string;
  /** She can't work, and nothing is planned. */
  readonly isOff?: boolean;
}

const plain = { ground: '#ffffff', ink: '#000000' };
const free = { ground: '#0eb24f', ink: '#000000' };
const sometimes = { ground: '#ffcb64', ink: '#000000' };
// Black can't be read on the red.
const off = { ground: '#bf2a2a', ink: '#ffffff' };

/** What the colours mean; those of planned days are the colours of their codes. */
export const legende: readonly Aspect[] = [
  { ...free, text: 'Disponible' },
  { ...sometimes, text: 'À certaines heures' },
  { ...off, text: 'Non disponible' },
];

/**
 * How a day looks. `horaires` is what the server has computed for it: nothing when it didn't answer for the day. An
 * exception of the day comes before all else that tells whether she can work.
 */
export function aspectOf(
  date: Date,
  horaires: readonly Horaire[] | undefined,
  day: Disponibilite<unknown>,
): Aspect {
  const { dispo, noTime } = day.exception ?? day;
  const [horaire] = horaires ?? [];
  const text = horaire?.horairecode_desc || (dispo ? 'disponible' : 'non disponible');
  if (date.getDay() % 6 === 0 || !horaires) return { ...plain, text };
  if (horaire) {
    const { horairecode_color: background, horairecode_font_color: font_color } = horaire;
    const { background: ground, color: ink } = couleursDe({ color: background, font_color });
    return { text, ground, ink };
  }
  const isOff = !dispo;
  if (!noTime) return { ...sometimes, text: `${text} à certaines heures`, isOff };
  return dispo ? { ...free, text } : { ...off, text, isOff };
}
