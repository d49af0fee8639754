import type { Entity as Tracked } from 'breeze-client';
import type { StoredOf } from '#domain/entities/index';
import { bothTexts } from '#kit/entities/conflicts';
import { markDeleted, takeBack } from '#kit/entities/saves';
import { writeTime } from '#kit/fields/write';
import type { Question } from '../../../services/conflicts/questions.ts';
import type { Datacontext } from '../../../services/datacontext.ts';
import { type Ft, getPauseFormatHour, jourCourt, type Periode, plage } from '../service/temps.ts';

/** What people enter. */
const entres = [
  'horairecode_id',
  'installation_id',
  'fonction_id',
  'start_time',
  'debut',
  'fin',
  'pause_non_remu',
  'note_employe',
  'note_cpe',
] as const;
const champs = [
  ...entres,
  'statut',
  'approuve_employe',
  'approuve_cpe',
  'export',
] as const satisfies readonly (keyof StoredOf<'presence_ft'>)[];
type Valeurs = Partial<Record<keyof StoredOf<'presence_ft'>, unknown>>;

/** Dates may come as texts, of hours only the time of day counts, and an empty value is the same as none. */
const written = (row: Valeurs): string =>
  JSON.stringify(
    champs.map((champ) => {
      const value = row[champ];
      if (!value) return null;
      if (!(value instanceof Date) && !/^\d{4}-\d\d-\d\dT/.test(String(value))) return value;
      const date = new Date(value as string);
      return champ === 'start_time' ? +date : writeTime(date);
    }),
  );

/** A row as the server had it when it was loaded; null for one that it has not seen yet. */
function stored(row: Ft): Valeurs | null {
  const { entityState, originalValues } = aspectOf(row);
  return entityState.isAdded() ? null : { ...pick(row), ...(originalValues as Valeurs) };
}
const pick = (row: Valeurs, names: readonly (keyof Valeurs)[] = champs): Valeurs =>
  Object.fromEntries(names.map((champ) => [champ, row[champ]]));
const aspectOf = (row: Ft) => (row as unknown as Tracked).entityAspect;

/** A row that somebody else has changed since it was loaded here: as it is by now, and as its user wants it. Null: gone. */
interface Changee {
  readonly row: Ft;
  readonly leur: Valeurs | null;
  readonly sienne: Valeurs | null;
  /** With the notes of both, where both have written some. */
  readonly ensemble?: Valeurs;
  /** What she has changed of it. */
  readonly saisis: readonly (keyof Valeurs)[];
}

function comparer(row: Ft, avant: Valeurs, leur: Valeurs | null): Changee {
  const isChanged = (champ: keyof Valeurs) =>
    written({ [champ]: row[champ] }) !== written({ [champ]: avant[champ] });
  const saisis = champs.filter(isChanged);
  if (aspectOf(row).entityState.isDeleted()) return { row, leur, saisis, sienne: null };
  const sienne = { ...(leur ?? avant), ...pick(row, saisis) };
  const notes = (['note_employe', 'note_cpe'] as const).filter(
    (note) => saisis.includes(note) && row[note] && leur?.[note] && leur[note] !== row[note],
  );
  const ensemble = Object.fromEntries(
    notes.map((note) => [note, bothTexts(String(leur![note]), row[note]!)]),
  );
  return { row, leur, saisis, sienne, ...(notes.length && { ensemble: { ...sienne, ...ensemble } }) };
}

const isTouched = ({ sienne, saisis }: Changee): boolean => !sienne || saisis.length > 0;
/** Both want the same. */
const isAgreed = ({ leur, sienne }: Changee): boolean =>
  leur && sienne ? written(leur) === written(sienne) : leur === sienne;

/**
 * Reads an employee's timesheet again. Of a row that somebody else has changed as well as its user, she chooses what stays;
 * everything else is as the server has it by now: two people on one timesheet neither overwrite each other nor note the same
 * hours twice. Gives the days that have changed and that she hasn't seen so; undefined when she goes back to her own.
 */
export async function joursModifies(
  datacontext: Datacontext,
  { personneId, type_ft, start, end }: Periode & { readonly personneId: string; readonly type_ft: number },
  choose: (questions: readonly Question[]) => Promise<readonly unknown[] | undefined>,
): Promise<Date[] | undefined> {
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
  const changed = known.flatMap((row) => {
    const avant = stored(row);
    const leur = now.get(row.id) ?? null;
    now.delete(row.id);
    const isSame = !avant || (leur && written(leur) === written(avant));
    return isSame ? [] : comparer(row, avant, leur);
  });
  if (!changed.length && !now.size) return [];

  const touched = changed.filter((row) => isTouched(row) && !isAgreed(row));
  const chosen = await choose(touched.map((row) => questionOf(datacontext, row)));
  if (!chosen) return undefined;
  takeBack(changed.map(({ row }) => row));
  await presence_ft.getAllFtEmploye(personneId, { forceRemote: true, start, end });
  for (const [i, { row, leur, saisis }] of touched.entries()) {
    const reste = chosen[i] as Valeurs | null;
    if (reste === leur) continue;
    if (!reste) markDeleted(row as never);
    else if (leur) Object.assign(row, pick(reste, saisis));
    else {
      const values = pick(reste, entres) as Partial<StoredOf<'presence_ft'>>;
      presence_ft.create({ ...values, personne_id: personneId, type_ft });
    }
  }
  const unseen = changed.filter((row) => !isTouched(row)).map(({ row }) => row);
  const dates = [...unseen, ...now.values()].map(({ start_time }) => new Date(start_time!));
  return [...new Map(dates.sort((a, b) => +a - +b).map((date) => [date.toDateString(), date])).values()];
}

const questionOf = (datacontext: Datacontext, { row, leur, sienne, ensemble }: Changee): Question => {
  const choice = (kind: 'both' | 'stored' | 'own', value: Valeurs | null) => ({
    kind,
    value,
    shown: texteDe(datacontext, value),
  });
  return {
    label: jourCourt(row.start_time!),
    choices: [...(ensemble ? [choice('both', ensemble)] : []), choice('stored', leur), choice('own', sienne)],
  };
};

/** "08:00 - 16:00, Travail, pause 00:30" */
function texteDe({ fonction, horairecode, installation }: Datacontext, valeurs: Valeurs | null): string {
  if (!valeurs?.statut) return '(supprimé)';
  const row = valeurs as Partial<StoredOf<'presence_ft'>>;
  const [debut, fin] = [row.debut, row.fin].map((time) => (time ? new Date(time) : null));
  return [
    plage(debut!, fin!),
    horairecode.getLocalById(row.horairecode_id ?? 0)?.description,
    fonction.getLocalById(row.fonction_id ?? 0)?.description,
    installation.getLocalById(row.installation_id ?? 0)?.nom,
    row.pause_non_remu && `pause ${getPauseFormatHour(row.pause_non_remu)}`,
    row.note_employe,
    row.note_cpe,
    row.approuve_employe && 'soumis',
    row.approuve_cpe && 'approuvé',
  ]
    .filter(Boolean)
    .join(', ');
}

export const messageModifies = (days: readonly Date[], suite = 'enregistrez'): string =>
  `Quelqu'un d'autre a modifié cette feuille de temps entre-temps : ${days.map(jourCourt).join(', ')}. Les lignes modifiées s'affichent maintenant comme cette personne les a enregistrées. Vérifiez ces journées, puis ${suite} de nouveau.`;
