import type { HorairePeriodeCalc } from '../../../services/repositories/horaires.ts';
import { type Champ, type Champs, memeValeur } from '../quart/carte.ts';

/** What other days can take over; a break is changed in each day, and the rows don't tell theirs. */
export type ChampCopiable = Exclude<Champ, 'pause'>;
export const isCopiable = (champ: Champ): champ is ChampCopiable => champ !== 'pause';

/** A row that the change may take along, with its hours as dates. */
export type LigneLot = Omit<HorairePeriodeCalc, 'debut' | 'fin' | 'start_time'> & {
  readonly debut: Date | null;
  readonly fin: Date | null;
  readonly start_time: Date;
};

const dateOf = (moment: string | null) => (moment ? new Date(moment) : null);

export const ligneLot = (row: HorairePeriodeCalc): LigneLot => ({
  ...row,
  debut: dateOf(row.debut),
  fin: dateOf(row.fin),
  start_time: new Date(row.start_time),
});

/** The rows that were like the changed one in one of these fields, added to those that are selected already. */
export function selectionner(
  selected: ReadonlySet<number>,
  rows: readonly LigneLot[],
  avant: Champs,
  filtres: readonly ChampCopiable[],
): ReadonlySet<number> {
  const alike = rows.filter((row) => filtres.some((champ) => memeValeur(champ, row, avant)));
  return new Set([...selected, ...alike.map(({ id }) => id!)]);
}
