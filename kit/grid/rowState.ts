import { signal } from '@angular/core';

const changes = signal(0);
const classes = new WeakMap<object, ReadonlySet<string>>();

/** Draws the rows again after a plain record changed in place; entities do so by themselves. */
export const refreshRow = (_row: object): void => changes.update((n) => n + 1);

/** Reading it makes a view follow changes of plain records. */
export const rowChanges = changes.asReadonly();

export const rowClasses = (row: object): ReadonlySet<string> | undefined => (changes(), classes.get(row));

export function rowAddClass(row: object, cssClass: string): void {
  classes.set(row, new Set(classes.get(row)).add(cssClass));
  refreshRow(row);
}

export function rowRemoveClass(row: object, cssClass: string): void {
  const others = new Set(classes.get(row));
  others.delete(cssClass);
  classes.set(row, others);
  refreshRow(row);
}

/** A plain record that views follow when its members are set. */
export const observed = <R extends object>(record: R): R =>
  new Proxy(record, {
    set: (target, name, value) => Reflect.set(target, name, value) && (refreshRow(target), true),
  });
