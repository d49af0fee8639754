import { type Signal, signal } from '@angular/core';
import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { onNewDay } from '#kit/timing/newDay';
import type { Plage } from './calendrier.ts';

/** The date of a schedule's week filter: one that was left open on the days of today goes on to those of the new day. */
export function jourSuivi(start: Date, plage: () => Plage): Signal<Date> {
  const jour = signal(start);
  const last = signal(today());
  onNewDay(() => {
    const [before, { debut, fin }] = [writeDate(last()), plage()];
    last.set(today());
    if (debut <= before && before <= fin) jour.set(last());
  });
  return jour.asReadonly();
}
