import { computed, signal, untracked } from '@angular/core';

/** A field whose text was not understood: its value is still the old one. */
interface UnreadField {
  readonly label: string;
  readonly text: string;
  readonly message: string;
  readonly element: HTMLElement;
}

const fields = signal<readonly (() => UnreadField | undefined)[]>([]);

/** The fields on the page that hold a text nobody understood. A save with any of them would lose what was typed. */
export const unreadFields = computed(() => fields().flatMap((field) => field() ?? []));

export function watchUnread(field: () => UnreadField | undefined): () => void {
  fields.update((all) => [...all, field]);
  return () => fields.update((all) => all.filter((other) => other !== field));
}

/**
 * What is sent from `place` waits until all its fields can be read: a click on a button that `acts` matches leads to the
 * field instead, whose message says what it doesn't understand.
 */
export function holdUnread(place: HTMLElement, acts: string): void {
  const hold = (event: Event) => {
    if (!(event.target as Element).closest(acts)) return;
    const isHeld = untracked(unreadFields).some(({ element }) => place.contains(element) && reach(element));
    if (!isHeld) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  place.addEventListener('click', hold, { capture: true });
}

/** A field out of sight can't be reached, nor mended. */
function reach(field: HTMLElement): boolean {
  const entry = field.querySelector<HTMLElement>('.entry');
  entry?.focus();
  return document.activeElement === entry;
}

const cancellations = signal(0);
/** Changes each time that what was typed is given up. */
export const cancelled = cancellations.asReadonly();
/** The fields show their values again: the user cancelled. */
export const forgetUnread = (): void => cancellations.update((count) => count + 1);
