import { day } from '../time.ts';

/** How long before a due date people are reminded: `frequence` is the unit, `unite` their number. */
export interface Delai {
  readonly frequence: number | null;
  readonly unite: number | null;
}

const [years, months, days, weeks] = [194, 195, 196, 197];

/** 0 nothing to tell, 1 the reminder has come, 2 the due date has passed. */
export function rappelStatut(echeance: string | null, { frequence, unite }: Delai, today = day()): 0 | 1 | 2 {
  if (!echeance) return 0;
  if (echeance < today) return 2;
  const from = new Date(echeance);
  const [count, date] = [unite ?? 0, from.getDate()];
  if (frequence === years) from.setFullYear(from.getFullYear() - count);
  else if (frequence === months) from.setMonth(from.getMonth() - count);
  else if (frequence === weeks) from.setDate(from.getDate() - 7 * count);
  else if (frequence === days) from.setDate(from.getDate() - count);
  else return 0;
  // A month before 31 March is the last day of February, not 3 March.
  if ((frequence === years || frequence === months) && from.getDate() !== date) from.setDate(0);
  return day(0, from) <= today ? 1 : 0;
}
