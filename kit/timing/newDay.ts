import { DestroyRef, inject } from '@angular/core';
import { timeNow } from './clock.ts';
import { today } from './house.ts';

/** The clocks of a device and of the server may disagree by seconds: by then it is tomorrow on both. */
const margin = 60_000;
const dayByNow = () => today(0, new Date(timeNow() - margin)).getTime();

/** Runs the action when another day has begun, also after the device has slept, for as long as its owner lives. */
export function onNewDay(action: () => void): void {
  let day = dayByNow();
  const look = () => {
    const before = day;
    day = dayByNow();
    if (day !== before) action();
  };
  const clock = setInterval(look, 10_000);
  // On a tablet that wakes, the interval goes on where it had stopped: by then somebody may be writing.
  document.addEventListener('visibilitychange', look);
  inject(DestroyRef).onDestroy(() => {
    clearInterval(clock);
    document.removeEventListener('visibilitychange', look);
  });
}
