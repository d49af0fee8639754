import type { Db } from '../db.ts';
import { day, monday } from '../time.ts';

const names = { 0: 'Horaire du personnel', 1: 'Horaire des enfants' } as const;

/** A year and a half from now: in spring families register for the next school year. */
export const endOfPlanning = (): string => day(78 * 7 - 1, monday());

/**
 * Schedules are planned inside a period, and no screen opens one: a house always has one for its staff and one for its
 * children, that reaches a year ahead. It is made longer, since the models of a schedule hold for their period alone.
 */
export function openSchedulePeriods(db: Db): void {
  const [bc] = db.all('bureau_coord');
  for (const type of [0, 1] as const) {
    const last = db
      .all('horaire_periode', { type })
      .sort((a, b) => String(a.date_fin_periode).localeCompare(String(b.date_fin_periode)))
      .at(-1);
    if (!last) {
      db.save('horaire_periode', {
        type,
        description: names[type],
        bc_id: bc?.id ?? null,
        date_debut: monday(),
        date_fin_periode: endOfPlanning(),
      });
    } else if (last.date_fin_periode! < day(366)) {
      db.save('horaire_periode', { id: last.id, date_fin_periode: endOfPlanning() });
    }
  }
}
