import type { StoredOf } from '../entities/index.ts';
import { timeOfDay } from '../entities/timesOfDay.ts';
import { type Moment, type Weekday, weekdays } from './cycle.ts';
import { getDuree } from './durees.ts';

/** An installation's usual hour, and those of single weekdays. */
export type Fermetures = Pick<StoredOf<'installation'>, 'heure_fermeture' | `fin_${Weekday}`>;

/** When an installation closes on a day, as a duration since midnight: a weekday may have an hour of its own. */
export const fermetureLe = (installation: Partial<Fermetures> | undefined, date: Moment): string | null =>
  installation?.[`fin_${weekdays[new Date(date).getDay()]!}`] || installation?.heure_fermeture || null;

export const ouvertureLe = (
  installation: Partial<StoredOf<'installation'>> | undefined,
  date: Moment,
): string | null =>
  installation?.[`debut_${weekdays[new Date(date).getDay()]!}`] || installation?.heure_ouverture || null;

/** Whoever leaves in the minute of the closing is in time. */
export function estApresFermeture(installation: Partial<Fermetures> | undefined, depart: Moment): boolean {
  const fermeture = fermetureLe(installation, depart);
  return !!fermeture && getDuree(timeOfDay(fermeture), depart) > 0;
}
