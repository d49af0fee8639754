import { type Signal, signal } from '@angular/core';

const known = new Map<string, Signal<boolean>>();

/** Whether the window matches the query, such as `(min-width: 600px)`; follows the window. */
export function media(query: string): Signal<boolean> {
  let matches = known.get(query);
  if (!matches) {
    const list = window.matchMedia(query);
    const state = signal(list.matches);
    list.addEventListener('change', () => state.set(list.matches));
    known.set(query, (matches = state.asReadonly()));
  }
  return matches;
}
