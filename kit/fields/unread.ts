import { computed, signal } from '@angular/core';

/** A field whose text was not understood: its value is still the old one. */
export interface UnreadField {
  readonly label: string;
  readonly text: string;
  readonly message: string;
}

const fields = signal<readonly (() => UnreadField | undefined)[]>([]);

/** The fields on the page that hold a text nobody understood. A save with any of them would lose what was typed. */
export const unreadFields = computed(() => fields().flatMap((field) => field() ?? []));

export function watchUnread(field: () => UnreadField | undefined): () => void {
  fields.update((all) => [...all, field]);
  return () => fields.update((all) => all.filter((other) => other !== field));
}

const cancellations = signal(0);
/** Changes each time that what was typed is given up. */
export const cancelled = cancellations.asReadonly();
/** The fields show their values again: the user cancelled. */
export const forgetUnread = (): void => cancellations.update((count) => count + 1);
