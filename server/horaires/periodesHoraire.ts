import type { Db } from '../db.ts';
import { day, monday } from '../time.ts';

const names = { 0: 'Horaire du personnel', 1: 'Horaire des enfants' } as const;
const [ahead, length] = [4 * 7, 52 * 7];

/**
 * Schedules are planned inside a period, and no screen opens one: a house always has one for its staff and one for its
 * children, that reaches four weeks ahead. It is made longer, since the models of a schedule hold for their period alone.
 */
export function openSchedulePeriods(db: Db): void {
  const [bc] = db.all('bureau_coord');
  for (const type of [0, 1] as const) {
    const last = db
      .all('horaire_periode', { type })
      .sort((a, b) => String(a.date_fin_periode).localeCompare(String(b.date_fin_periode)))
      .at(-1);
    if (!last) {
      const date_debut = monday();
      db.save('horaire_periode', {
        type,
        description: names[type],
        bc_id: bc?.id ?? null,
        date_debut,
        date_fin_periode: day(length - 1, date_debut),
      });
    } else if (last.date_fin_periode! < day(ahead)) {
      db.save('horaire_periode', { id: last.id, date_fin_periode: day(length - 1, monday()) });
    }
  }
}
