import { DestroyRef, inject } from '@angular/core';
import { today } from './house.ts';

/** Runs the action when another day begins, also after the device has slept, for as long as its owner lives. */
export function onNewDay(action: () => void): void {
  let day = today().getTime();
  const clock = setInterval(() => {
    const before = day;
    day = today().getTime();
    if (day !== before) action();
  }, 10_000);
  inject(DestroyRef).onDestroy(() => clearInterval(clock));
}
