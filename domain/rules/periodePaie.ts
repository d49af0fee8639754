import { dayNumber, type Moment, plusDays } from './cycle.ts';

interface ParametresPaie {
  /** Weeks a pay period lasts: 1, else two. */
  readonly pay_week: number | null;
  /** The first day of a pay cycle; without it weeks begin on Sunday. */
  readonly date_debut_cycle_paie: Moment | null;
}

interface PeriodePaie {
  /** Its first moment, and its last one. */
  readonly start: Date;
  readonly end: Date;
  /** 7 or 14. */
  readonly days: number;
}

/** The first day of the pay week that holds a date, at its time of day. */
export function getDebutSemaine(param: ParametresPaie | null | undefined, date: Moment): Date {
  const cycle = param?.date_debut_cycle_paie;
  const firstDay = cycle ? new Date(cycle).getDay() : 0;
  return plusDays(date, -((new Date(date).getDay() - firstDay + 7) % 7));
}

/** The pay period that holds a date: of the two-week blocks that begin with the cycle, before it as well as after. */
export function periodePaie(param: ParametresPaie | null | undefined, date: Moment): PeriodePaie {
  const cycle = param?.date_debut_cycle_paie;
  const days = param?.pay_week === 1 ? 7 : 14;
  let start = getDebutSemaine(param, date);
  if (days === 14 && cycle && ((dayNumber(start) - dayNumber(cycle)) / 7) % 2) start = plusDays(start, -7);
  start.setHours(0, 0, 0, 0);
  const end = plusDays(start, days - 1);
  end.setHours(23, 59, 59, 999);
  return { start, end, days };
}

/** Names the week that begins on a date, as `2026-02`: weeks begin on Sunday, and the first one holds 1 January. */
export function cleSemaine(first: Date): string {
  const sunday = dayNumber(first) - first.getDay();
  const year = plusDays(first, 6 - first.getDay()).getFullYear();
  const newYear = new Date(year, 0, 1);
  const week = (sunday - (dayNumber(newYear) - newYear.getDay())) / 7 + 1;
  return `${year}-${String(week).padStart(2, '0')}`;
}
