import { type Signal, effect, signal } from '@angular/core';
import { writeDay, writeTime } from '../fields/write.ts';
import { timeNow } from '../timing/clock.ts';
import { today } from '../timing/house.ts';

/** Cuts that are mended after so many milliseconds are no news. */
const shortCut = 10_000;

/** Since when a hub is silent, in true milliseconds, as a screen tells it; null as long as it is no news. */
export function silence(knownUntil: Signal<number | null>): Signal<number | null> {
  const told = signal<number | null>(null);
  effect((end) => {
    const since = knownUntil();
    told.set(null);
    if (since === null) return;
    // Times of the house are true also where the device's clock is wrong.
    const tell = () => told.set(since + timeNow() - Date.now());
    const timer = setTimeout(tell, since + shortCut - Date.now());
    end(() => clearTimeout(timer));
  });
  return told.asReadonly();
}

/** The hour, and of an earlier day its date: "depuis 14:02", "depuis le 31 décembre". */
export const momentOf = (time: number): string =>
  time >= today().getTime() ? writeTime(new Date(time)) : `le ${writeDay(new Date(time))}`;
