import { fold } from '../text/fold.ts';
import { same } from '../values/same.ts';
import { type GridColumn, type GridOptions, type GridSort, textOf, valueAt, valueOf } from './column.ts';

/**
 * A row with the values that its columns had when it was last read. Rows are often entities that change in place:
 * the table arranges these copies, so that it starts anew exactly when a value that it shows has changed.
 */
export interface Line<T> {
  readonly row: T;
  readonly key: string;
  readonly values: readonly unknown[];
  readonly text: string;
}

export const sameLines = <T>(a: readonly Line<T>[], b: readonly Line<T>[]): boolean =>
  a.length === b.length &&
  a.every((line, i) => line.row === b[i].row && line.values.every((value, j) => same(value, b[i].values[j])));

export function linesOf<T>(rows: readonly T[], { columns, key = 'id' }: GridOptions<T>): readonly Line<T>[] {
  const taken = new Set<string>();
  return rows.map((row, i) => {
    let id = String(valueAt(row, key) ?? i);
    if (taken.has(id)) id += `#${i}`;
    taken.add(id);
    const values = columns.map((column) => valueOf(column, row) ?? undefined);
    let text: string | undefined;
    return {
      row,
      key: id,
      values,
      get text() {
        return (text ??= fold(values.map((value, j) => textOf(columns[j], value)).join(' ')));
      },
    };
  });
}

const collator = new Intl.Collator('fr-CA', { numeric: true });

/** Orders lines by one column after the other; empty values come last either way. */
export function sortLines<T>(
  lines: readonly Line<T>[],
  columns: readonly GridColumn<T>[],
  sorting: readonly GridSort[],
): readonly Line<T>[] {
  const orders = sorting.flatMap(({ field, desc }) => {
    const at = columns.findIndex((column) => column.field === field);
    return at < 0 ? [] : { at, column: columns[at], sign: desc ? -1 : 1 };
  });
  if (!orders.length) return lines;
  const keyed = lines.map((line) => ({
    line,
    keys: orders.map(({ at, column }) => {
      const value = line.values[at];
      if (column.values) return textOf(column, value);
      return value === undefined || typeof value === 'string' ? value || undefined : Number(value);
    }),
  }));
  keyed.sort((a, b) => {
    for (let i = 0; i < orders.length; i++) {
      const [x, y] = [a.keys[i], b.keys[i]];
      if (x === y) continue;
      if (x === undefined || y === undefined) return x === undefined ? 1 : -1;
      const order =
        typeof x === 'number' && typeof y === 'number' ? x - y : collator.compare(String(x), String(y));
      if (order) return order * orders[i].sign;
    }
    return 0;
  });
  return keyed.map(({ line }) => line);
}
