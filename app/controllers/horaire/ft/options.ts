import { readJson, writeStored } from '#bridge/storage';
import { type FiltreId, filtres } from './statuts.ts';

/** How a device shows the timesheets. */
export interface OptionsFt {
  readonly filtre: FiltreId;
  readonly showWeekends: boolean;
  /** The days one below the other, in the place of a calendar. */
  readonly listMode: boolean;
}

type Stored = Omit<OptionsFt, 'filtre'> & Record<FiltreId, boolean>;

/** A stored record without `listMode` was written before there were lists. */
export function readOptionsFt(): OptionsFt {
  const stored = readJson<Stored>('optionsFtAffName');
  return {
    filtre: filtres.find(({ id }) => stored?.[id])?.id ?? 'all',
    showWeekends: stored?.showWeekends ?? true,
    listMode: stored ? !!stored.listMode : true,
  };
}

export function saveOptionsFt(
  { filtre, ...options }: OptionsFt,
  compte: Readonly<Record<FiltreId, number>>,
): void {
  const flags = filtres.flatMap(({ id, total }) => [
    [id, id === filtre],
    [total, compte[id]],
  ]);
  writeStored('optionsFtAffName', JSON.stringify({ ...options, ...Object.fromEntries(flags) }));
}
