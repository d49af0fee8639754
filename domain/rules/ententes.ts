import { dayNumber, weekOfCycle } from './cycle.ts';

export interface Entente {
  date_debut: Date | null;
  /** Open-ended when empty. */
  date_fin: Date | null;
  /** Weeks of its cycle. */
  periodicite: number | null;
}

const weekdays = ['dimanche', 'lundi', 'mardi', 'mercredi', 'jeudi', 'vendredi', 'samedi'] as const;

/** One week of the cycle: 1 on the days when the child is expected. */
export type Semaine = { semaine: number | null } & {
  readonly [Day in (typeof weekdays)[number]]: number | null;
};

export function isCovered({ date_debut, date_fin }: Entente, date: Date): boolean {
  const day = dayNumber(date);
  return !!date_debut && dayNumber(date_debut) <= day && (!date_fin || day <= dayNumber(date_fin));
}

/** The week rows of an agreement that hold for a date. */
export function semainesOf<S extends Semaine>(entente: Entente, semaines: readonly S[], date: Date): S[] {
  if (!isCovered(entente, date)) return [];
  const weeks = Math.max(entente.periodicite ?? 0, ...semaines.map(({ semaine }) => semaine ?? 0));
  const week = weekOfCycle(entente.date_debut!, date, weeks, 1);
  return week ? semaines.filter(({ semaine }) => semaine === week) : [];
}

export const isExpected = (semaine: Semaine, date: Date): boolean => semaine[weekdays[date.getDay()]!] === 1;
