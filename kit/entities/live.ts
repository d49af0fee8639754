import { type Signal, type WritableSignal, computed, signal, untracked } from '@angular/core';

const revisions = new Map<string, WritableSignal<number>>();

function revision(type: string): WritableSignal<number> {
  let found = revisions.get(type);
  if (!found) revisions.set(type, (found = signal(0)));
  return found;
}

/** Makes the running computation follow every cached row of a type; reads of lists call it. */
export const follow = (type: string): void => void revision(type)();

/** Refreshes what follows the type. */
export const touch = (type: string): void => untracked(() => revision(type).update((count) => count + 1));

/** Refreshes everything that follows any type: the cache was emptied or filled anew. */
export const touchAll = (): void => [...revisions.keys()].forEach(touch);

/**
 * What `read` finds in the entity cache, read anew after the cache changed.
 * The same entities come back after a change, so that every new reading counts as a new value.
 */
export const live = <T>(read: () => T): Signal<T> => computed(read, { equal: () => false });
