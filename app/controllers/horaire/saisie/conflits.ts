import type { Entity as Tracked } from 'breeze-client';
import type { StoredOf } from '#domain/entities/index';
import { takeBack } from '#kit/entities/saves';
import type { Datacontext } from '../../../services/datacontext.ts';
import { type Ft, jourCourt, type Periode } from '../service/temps.ts';

const champs = [
  'horairecode_id',
  'installation_id',
  'fonction_id',
  'start_time',
  'debut',
  'fin',
  'pause_non_remu',
  'statut',
  'approuve_employe',
  'approuve_cpe',
  'export',
  'note_employe',
  'note_cpe',
] as const satisfies readonly (keyof StoredOf<'presence_ft'>)[];
type Valeurs = Partial<Record<keyof StoredOf<'presence_ft'>, unknown>>;

/** Dates may come as texts, and an empty value is the same as none. */
const written = (row: Valeurs): string =>
  JSON.stringify(
    champs.map((champ) => {
      const value = row[champ];
      if (!value) return null;
      return value instanceof Date || /^\d{4}-\d\d-\d\dT/.test(String(value))
        ? +new Date(value as string)
        : value;
    }),
  );

/** A row as the server had it when it was loaded; null for one that it has not seen yet. */
function stored(row: Ft): string | null {
  const { entityState, originalValues } = (row as unknown as Tracked).entityAspect;
  return entityState.isAdded() ? null : written({ ...pick(row), ...(originalValues as Valeurs) });
}
const pick = (row: Ft): Valeurs => Object.fromEntries(champs.map((champ) => [champ, row[champ]]));

/**
 * The days of an employee's timesheet that somebody else has changed since it was loaded here. They are then as the
 * server has them: two people on one timesheet neither overwrite each other nor note the same hours twice.
 */
export async function joursModifies(
  datacontext: Datacontext,
  { personneId, type_ft, start, end }: Periode & { readonly personneId: string; readonly type_ft: number },
): Promise<Date[]> {
  const { presence_ft, manager } = datacontext;
  const isConcerned = (row: Pick<Ft, 'personne_id' | 'type_ft' | 'start_time'>) =>
    row.personne_id === personneId &&
    row.type_ft === type_ft &&
    new Date(row.start_time!) >= start &&
    new Date(row.start_time!) <= end;
  const found = await presence_ft.getFromSelect<StoredOf<'presence_ft'>>({
    forceRemote: true,
    select: ['id', 'personne_id', 'type_ft', ...champs].join(),
    parameters: { employeId: personneId, start, end },
  });
  const known = (manager.getEntities('presence_ft') as unknown as Ft[]).filter(isConcerned);
  const now = new Map(found.filter(isConcerned).map((row) => [row.id, row]));
  const changed = known.filter((row) => {
    const before = stored(row);
    const fresh = now.get(row.id);
    now.delete(row.id);
    return before !== null && (!fresh || written(fresh) !== before);
  });
  const dates = [...changed, ...now.values()].map(({ start_time }) => new Date(start_time!));
  if (!dates.length) return [];
  takeBack(changed);
  await presence_ft.getAllFtEmploye(personneId, { forceRemote: true, start, end });
  return [...new Map(dates.sort((a, b) => +a - +b).map((date) => [date.toDateString(), date])).values()];
}

export const messageModifies = (days: readonly Date[]): string =>
  `Quelqu'un d'autre a modifié cette feuille de temps entre-temps : ${days.map(jourCourt).join(', ')}. Les lignes modifiées s'affichent maintenant comme cette personne les a enregistrées. Vérifiez ces journées, puis enregistrez de nouveau.`;
