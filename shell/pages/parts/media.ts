import { DestroyRef, type Signal, inject, signal } from '@angular/core';

/** Whether a media query holds, followed for as long as the caller lives. */
export function media(query: string): Signal<boolean> {
  const list = matchMedia(query);
  const matches = signal(list.matches);
  const update = () => matches.set(list.matches);
  list.addEventListener('change', update);
  inject(DestroyRef).onDestroy(() => list.removeEventListener('change', update));
  return matches;
}
