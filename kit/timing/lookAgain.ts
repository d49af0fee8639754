import { DestroyRef, type Signal, inject, signal } from '@angular/core';
import { timeNow } from './clock.ts';

/** Milliseconds between two looks. */
const interval = 5 * 60_000;
/** An answer that takes so long is news. */
const patience = 10_000;

/**
 * Looks again every five minutes and whenever somebody comes back to the page, for as long as its owner lives; the next
 * look waits for the last one. Gives since when nothing is known, in milliseconds; null as long as the answers come.
 */
export function lookAgain(look: () => Promise<unknown>): Signal<number | null> {
  const silentSince = signal<number | null>(null);
  let known = timeNow();
  let isLooking = false;
  const tell = () => silentSince.set(known);
  const again = async () => {
    if (document.hidden || isLooking) return;
    isLooking = true;
    const late = setTimeout(tell, patience);
    try {
      await look();
      known = timeNow();
      silentSince.set(null);
    } catch (error) {
      console.error(error);
      tell();
    } finally {
      clearTimeout(late);
      isLooking = false;
    }
  };
  const listener = () => void again();
  const timer = setInterval(listener, interval);
  document.addEventListener('visibilitychange', listener);
  inject(DestroyRef).onDestroy(() => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', listener);
  });
  return silentSince.asReadonly();
}
