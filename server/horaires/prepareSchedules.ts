import { typeCode } from '#domain/entities/codes';
import type { Db } from '../db.ts';
import { day, monday } from '../time.ts';

const names = { 0: 'Horaire du personnel', 1: 'Horaire des enfants' } as const;

/** A year and a half from now: in spring families register for the next school year. */
export const endOfPlanning = (): string => day(78 * 7 - 1, monday());

/** What a house needs before anybody can be planned, and no screen makes. */
export function prepareSchedules(db: Db): void {
  const bc_id = db.all('bureau_coord')[0]?.id ?? null;
  openPeriods(db, bc_id);
  chooseParameters(db, bc_id);
}

/**
 * Schedules are planned inside a period, and no screen opens one: a house always has one for its staff and one for its
 * children, that reaches a year ahead. It is made longer, since the models of a schedule hold for their period alone.
 */
function openPeriods(db: Db, bc_id: number | null): void {
  for (const type of [0, 1] as const) {
    const last = db
      .all('horaire_periode', { type })
      .sort((a, b) => String(a.date_fin_periode).localeCompare(String(b.date_fin_periode)))
      .at(-1);
    if (!last) {
      db.save('horaire_periode', {
        type,
        description: names[type],
        bc_id,
        date_debut: monday(),
        date_fin_periode: endOfPlanning(),
      });
    } else if (last.date_fin_periode! < day(366)) {
      db.save('horaire_periode', { id: last.id, date_fin_periode: endOfPlanning() });
    }
  }
}

/**
 * Shifts and timesheets begin with the code of ordinary work, and their periods with a pay cycle: without one, the two
 * weeks of a timesheet would be others every week.
 */
function chooseParameters(db: Db, bc_id: number | null): void {
  const param = db.one('liste_rappel_param', {});
  const cycle = param?.date_debut_cycle_paie ?? day(-1, monday());
  const code =
    param?.horairecode_default_id ??
    db.one('horairecode', { type: typeCode.travail, defaut_presence: 1 })?.id ??
    null;
  if (param?.date_debut_cycle_paie === cycle && param.horairecode_default_id === code) return;
  db.save('liste_rappel_param', {
    ...(param ?? { bc_id, pay_week: 2, type_ft_employe: 0 }),
    date_debut_cycle_paie: cycle,
    horairecode_default_id: code,
  });
}
