import { keptDate } from './kept.ts';

/** Properties that show fields with a time of day as dates: `heure_debutDateTime` for `heure_debut`. */
export type TimesOfDay<Field extends string, Ending extends string> = {
  [F in Field as `${F}${Ending}`]: Date | null;
};

export function timesOfDay<const Field extends string, const Ending extends string>(
  fields: readonly Field[],
  ending: Ending,
): TimesOfDay<Field, Ending> {
  const properties = fields.map((field) => [
    field + ending,
    {
      enumerable: true,
      configurable: true,
      get(this: Record<string, string | null>) {
        return this[field] ? keptDate(this, field, this[field], timeOfDay) : null;
      },
      set(this: Record<string, string | null>, time: Date | null) {
        this[field] = time && durationOf(time);
      },
    },
  ]);
  return Object.defineProperties({}, Object.fromEntries(properties)) as TimesOfDay<Field, Ending>;
}

/** "PT7H30M" gives 07:30 on 1 February 2000, the day on which screens compare times. */
export function timeOfDay(duration: string): Date {
  const [, hours = 0, minutes = 0, seconds = 0] =
    /T(?:([\d.]+)H)?(?:([\d.]+)M)?(?:([\d.]+)S)?/.exec(duration)?.map((part) => Number(part ?? 0)) ?? [];
  const total = Math.floor(hours * 60 + minutes + seconds / 60);
  return new Date(2000, 1, 1, Math.floor(total / 60) % 24, total % 60);
}

/** Components of zero are left out: 13:00 is "PT13H", midnight is "P". */
function durationOf(time: Date): string {
  const [hours, minutes] = [time.getHours(), time.getMinutes()];
  return `P${hours || minutes ? 'T' : ''}${hours ? `${hours}H` : ''}${minutes ? `${minutes}M` : ''}`;
}
