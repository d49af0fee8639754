import { statutFt, typeFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { getDuree } from '#domain/rules/durees';
import { rules } from '../rules.ts';

/** What a row of the timesheets adds to the seniority of its employee, in hours. */
function heuresApprouvees(row: Row<'presence_ft'> | null): number {
  const counts = row?.type_ft === typeFt.officielle && row.statut === statutFt.comptee && row.approuve_cpe;
  return counts ? getDuree(row.debut, row.fin, row.pause_non_remu) / 60 : 0;
}

/** Seniority grows by the hours that are approved, and orders the calls for replacements. */
export default rules((on) => {
  on.saved('presence_ft', ({ db, row, old, state }) => {
    const now = state === 'Deleted' ? null : row;
    const add = (personne_id: string | null | undefined, hours: number) => {
      if (!personne_id || !hours) return;
      const known = db.one('educatrice_anciennete', { personne_id });
      // Rounded to what people read, a year of 20 minutes more a day would lose an hour.
      const cumul = Math.round(((known?.cumul ?? 0) + hours) * 1e6) / 1e6;
      db.save('educatrice_anciennete', { id: known?.id ?? null, personne_id, cumul });
    };
    if (old?.personne_id !== now?.personne_id) {
      add(old?.personne_id, -heuresApprouvees(old));
      add(now?.personne_id, heuresApprouvees(now));
    } else add(now?.personne_id, heuresApprouvees(now) - heuresApprouvees(old));
  });
});
