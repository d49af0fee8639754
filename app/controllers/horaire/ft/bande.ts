import type { Entity } from '#domain/entities/index';
import { couleursDe, vert } from '../service/couleurs.ts';

/** A stretch of a day to draw. */
export interface Trait {
  readonly debut: Date | null;
  readonly fin: Date | null;
  readonly horairecode: Pick<Entity<'horairecode'>, 'code' | 'color' | 'font_color'> | null;
}

/** One hour of a day. */
export interface Case {
  readonly hour: number;
  /** `08:00` */
  readonly desc: string;
  /** The first code that begins here, in its colour. */
  readonly code: string;
  readonly color: string;
  /** A colour for each five minutes, empty where nothing is. */
  readonly marks: readonly string[];
  /** The same as a background. */
  readonly background: string | null;
}

export const heures = Array.from({ length: 19 }, (_, index) => index + 5);
const five = 5;

/** The hours from 5 to 23 with what fills them; what comes later lies on top. */
export function bandeDe(traits: readonly Trait[]): Case[] {
  const cases = heures.map((hour) => ({
    hour,
    desc: `${String(hour).padStart(2, '0')}:00`,
    code: '',
    color: '',
    marks: Array<string>(12).fill(''),
  }));
  for (const { debut, fin, horairecode } of traits) {
    if (!debut) continue;
    const { background, color } = couleursDe(horairecode, vert);
    const [from, first] = [debut.getHours(), debut.getMinutes()];
    // Who is still there, or has forgotten to leave, shows by her first hour.
    const [until, last] = fin ? [fin.getHours(), fin.getMinutes()] : [from, 60];
    let label = horairecode?.code ?? '';
    for (const one of cases) {
      const { hour } = one;
      const isWithin = hour === from || (from < hour && (hour < until || (hour === until && last > 0)));
      if (!isWithin) continue;
      const start = hour === from ? first : 0;
      const end = hour === until ? last : 60;
      // The code stands where a row fills an hour from its top.
      if (from === until || (start === 0 && end === 60)) {
        one.code ||= label;
        label = '';
      }
      one.color = color;
      for (let mark = 0; mark < 12; mark++) {
        if (start <= mark * five && mark * five <= end) one.marks[mark] = background;
      }
    }
  }
  return cases.map((one) => ({ ...one, background: fondDe(one.marks) }));
}

function fondDe(marks: readonly string[]): string | null {
  if (marks.every((mark) => !mark)) return null;
  if (marks.every((mark) => mark === marks[0])) return marks[0]!;
  const stops = marks.map((mark, index) => {
    const [from, to] = [index, index + 1].map((edge) => `${((edge * 100) / 12).toFixed(2)}%`);
    return `${mark || 'transparent'} ${from} ${to}`;
  });
  return `linear-gradient(${stops.join(', ')})`;
}
