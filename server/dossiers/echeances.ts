import { uniteRappel } from '#domain/entities/codes';
import { plusMonths } from '#domain/rules/cycle';
import type { Db } from '../db.ts';
import { day } from '../time.ts';

/** How long before a due date people are reminded: `frequence` is the unit, `unite` their number. */
interface Delai {
  readonly frequence: number | null;
  readonly unite: number | null;
}

/** A date less a delay; none when the delay names no unit. */
export function avant(date: string, { frequence, unite }: Delai): string | null {
  const count = unite ?? 0;
  if (frequence === uniteRappel.ans) return day(0, plusMonths(date, -12 * count));
  if (frequence === uniteRappel.mois) return day(0, plusMonths(date, -count));
  if (frequence === uniteRappel.semaines) return day(-7 * count, date);
  if (frequence === uniteRappel.jours) return day(-count, date);
  return null;
}

/** 0 nothing to tell, 1 the reminder has come, 2 the due date has passed. */
export function rappelStatut(echeance: string | null, delai: Delai, today = day()): 0 | 1 | 2 {
  if (!echeance) return 0;
  if (echeance < today) return 2;
  const reminder = avant(echeance, delai);
  return reminder !== null && reminder <= today ? 1 : 0;
}

/** How long before the due date an alert comes: as its "Délai d'alerte" says, and a month while nobody has chosen one. */
export function delaiAlerte(db: Pick<Db, 'one'>, rappel_id: number): Delai {
  const { suivi_type, sub_type } = db.one('rappel', { id: rappel_id }) ?? {};
  const suivi = suivi_type ? db.one('suivi', { suivi_type, sub_type }) : undefined;
  const chosen = [suivi, db.one('rappel_bc', { rappel_id })]
    .map((one) => ({ frequence: one?.frequence_rappel ?? null, unite: one?.unite_rappel ?? null }))
    .find((delai) => avant(day(), delai) !== null);
  return chosen ?? { frequence: uniteRappel.mois, unite: 1 };
}
