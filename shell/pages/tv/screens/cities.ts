import { type Signal, signal } from '@angular/core';
import type { Choice } from '#kit/fields/choice';
import type { TvService } from '../tvService.ts';

/** The cities whose weather a screen can show; none while the server doesn't say, which leaves the rest usable. */
export function citiesOf(tv: TvService): Signal<readonly Choice<number>[]> {
  const cities = signal<readonly Choice<number>[]>([]);
  tv.getAllCities().then(
    (all) => cities.set(all.map(({ id, nameFr }) => ({ value: id!, text: nameFr ?? '' }))),
    () => undefined,
  );
  return cities;
}
