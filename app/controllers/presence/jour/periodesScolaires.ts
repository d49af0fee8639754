import { readJson, writeStored } from '#bridge/storage';
import type { Entity } from '#domain/entities/index';
import { ordonner, periodeDe } from '#domain/rules/periodesEcole';
import { toTime, writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';

/** A period of the school day, whose times are dates of one and the same day. */
interface Periode {
  readonly heure_debutDateTime: Date | null;
  readonly heure_finDateTime: Date | null;
  readonly depart_auto?: boolean | null;
}

const minuteOf = (time: Date | null) => time && time.getHours() * 60 + time.getMinutes();
const minutesOf = ({ heure_debutDateTime, heure_finDateTime }: Periode) =>
  [minuteOf(heure_debutDateTime), minuteOf(heure_finDateTime)] as const;

export const orderedService = <P extends Periode>(services: readonly P[]): P[] =>
  ordonner(services, minutesOf);

/** The period of now. */
export const getServiceNow = <P extends Periode>(ordered: readonly P[], now: Date): P | null =>
  periodeDe(ordered, minutesOf, minuteOf(now)!);

/** "07:00 à 08:10" */
export const heuresDe = ({ heure_debut, heure_fin }: Entity<'service'>): string =>
  heure_debut && heure_fin ? `${toTime(heure_debut)} à ${toTime(heure_fin)}` : '';

/**
 * The clock tells ordinary periods alone. Whoever has chosen that of a special day would come back from another screen to
 * one in which nobody is there, and record new arrivals in place of departures.
 */
export const rememberSpeciale = ({ id, heure_debut }: Entity<'service'>): void =>
  writeStored('journeeSpeciale', heure_debut ? null : JSON.stringify({ id, jour: writeDate(today()) }));

export function specialeOf<P extends { readonly id: number | null }>(ordered: readonly P[]): P | undefined {
  const known = readJson<{ id: number; jour: string }>('journeeSpeciale');
  return known?.jour === writeDate(today()) ? ordered.find(({ id }) => id === known.id) : undefined;
}
