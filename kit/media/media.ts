import { type Signal, signal } from '@angular/core';
import { pageEnd } from '../page/pageEnd.ts';

const known = new Map<string, Signal<boolean>>();

/** Whether the window matches the query, such as `(min-width: 600px)`; follows the window. */
export function media(query: string, page: Window = window): Signal<boolean> {
  const key = page === window ? query : `page ${query}`;
  let matches = known.get(key);
  if (!matches) {
    const list = page.matchMedia(query);
    const state = signal(list.matches);
    list.addEventListener('change', () => state.set(list.matches), { signal: pageEnd });
    known.set(key, (matches = state.asReadonly()));
  }
  return matches;
}
