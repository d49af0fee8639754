import { timeOfDay } from '../entities/timesOfDay.ts';
import { type Moment, type Weekday, weekdays } from './cycle.ts';
import { getDuree } from './durees.ts';

/** When an employee can work, week after week: 1 on those days, times as ISO 8601 durations. */
export type Semaine = { readonly [Day in Weekday]: number | null } & {
  readonly [Time in `${Weekday}_${'debut' | 'fin'}`]: string | null;
};
/** What holds for one day instead. */
export interface Exception {
  readonly start_time: Moment | null;
  readonly debut: Moment | null;
  readonly fin: Moment | null;
  /** 1: unavailable. */
  readonly type: number | null;
}
type Short = 'dim' | 'lun' | 'mar' | 'mer' | 'jeu' | 'ven' | 'sam';
/** An absence over weeks or months: 1 on the weekdays that it takes; an empty end is open. */
export type LongTerme = { readonly [Day in Weekday]: number | null } & {
  readonly [Time in `heure_${'debut' | 'fin'}_${Short}`]: Moment | null;
} & { readonly debut: Moment | null; readonly fin: Moment | null; readonly note: string | null };

interface HeuresDuJour {
  readonly debut: Date | null;
  readonly fin: Date | null;
  readonly dispo: boolean;
  /** The hours stand for the whole day. */
  readonly noTime: boolean;
}
export interface Disponibilite<E> extends Partial<HeuresDuJour> {
  readonly date: Date;
  readonly dispo: boolean;
  readonly exception?: HeuresDuJour & { readonly row: E };
  /** Every long absence that covers the day, also beside an exception. */
  readonly lts?: readonly (HeuresDuJour & { readonly note: string | null })[];
}

/**
 * Whether and when an employee can work on a date: an exception of the day decides, else the last long absence that
 * takes the weekday, else her week. Without a week of her own she is never available.
 */
export function disponibilite<E extends Exception>(
  {
    semaine,
    exceptions,
    longTerme,
  }: {
    readonly semaine: Semaine | null | undefined;
    readonly exceptions: readonly E[];
    readonly longTerme: readonly LongTerme[];
  },
  date: Date,
): Disponibilite<E> {
  if (!semaine) return { date, dispo: false };
  const day = weekdays[date.getDay()]!;
  const midnight = new Date(date).setHours(0, 0, 0, 0);
  const [debut, fin] = [semaine[`${day}_debut`], semaine[`${day}_fin`]];
  const usual = heures(semaine[day] === 1, debut ? timeOfDay(debut) : null, fin ? timeOfDay(fin) : null);

  const row = exceptions.find(({ start_time }) => time(start_time)?.getTime() === midnight);
  const exception = row && { ...heures(row.type !== 1, row.debut, row.fin), row };

  const short = day.slice(0, 3) as Short;
  const lts = longTerme
    .filter((absence) => +(time(absence.debut) ?? midnight) <= midnight)
    .filter((absence) => +(time(absence.fin) ?? midnight) >= midnight)
    .map((absence) => ({
      ...heures(
        absence[day] !== 1 && usual.dispo,
        absence[`heure_debut_${short}`],
        absence[`heure_fin_${short}`],
      ),
      note: absence.note,
    }));
  const { dispo, noTime, ...hours } = exception ?? lts.findLast((absence) => !absence.dispo) ?? usual;
  return {
    date,
    dispo,
    debut: hours.debut,
    fin: hours.fin,
    noTime,
    ...(exception && { exception }),
    ...(lts.length && { lts }),
  };
}

/** What is wrong with the hours of an availability: it ends on its own day, at midnight at the latest. */
export function erreurHeures(
  debut: Moment | null | undefined,
  fin: Moment | null | undefined,
): string | null {
  const [start, end] = [debut, fin].map((hour) =>
    typeof hour === 'string' && hour.startsWith('P') ? timeOfDay(hour) : time(hour ?? null),
  );
  return start && end && !isEmpty(end) && getDuree(start, end) <= 0
    ? "L'heure de fin doit être après l'heure de début."
    : null;
}

const time = (moment: Moment | null): Date | null => (typeof moment === 'string' ? new Date(moment) : moment);

function heures(dispo: boolean, debut: Moment | null, fin: Moment | null): HeuresDuJour {
  const hours = { debut: time(debut), fin: time(fin) };
  return { ...hours, dispo, noTime: isEmpty(hours.debut) && isEmpty(hours.fin) };
}

const isEmpty = (date: Date | null): boolean => !date?.getHours() && !date?.getMinutes();
