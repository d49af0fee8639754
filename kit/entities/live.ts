import { type Signal, type WritableSignal, computed, signal, untracked } from '@angular/core';

const revisions = new Map<string, WritableSignal<number>>();
const anything = signal(0);

function revision(type: string): WritableSignal<number> {
  let found = revisions.get(type);
  if (!found) revisions.set(type, (found = signal(0)));
  return found;
}

/** Makes the running computation follow every cached row of a type; reads of lists call it. */
export const follow = (type: string): void => void revision(type)();

/** For a list whose choice or order looks into related rows. */
export const followAll = (): void => void anything();

/** Refreshes what follows the type. */
export const touch = (type: string): void =>
  untracked(() => {
    revision(type).update((count) => count + 1);
    anything.update((count) => count + 1);
  });

/** Refreshes everything: the cache was emptied. */
export const touchAll = (): void => [...revisions.keys()].forEach(touch);

/**
 * What `read` finds in the entity cache, read anew after the cache changed.
 * The same entities come back after a change, so that every new reading counts as a new value.
 */
export const live = <T>(read: () => T): Signal<T> => computed(read, { equal: () => false });
