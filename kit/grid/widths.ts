import { type GridColumn, hasMenu } from './column.ts';

/** Room for the longest word of the heading, and for its menu. Names beside avatars need more than dates and numbers. */
export const narrowest = (column: Omit<GridColumn, 'value'>, isName: boolean): number => {
  if (isName) return 176;
  const text = 7.5 * Math.max(...column.title.split(' ').map((word) => word.length));
  return hasMenu(column) ? Math.max(96, 54 + text) : Math.max(40, 24 + text);
};

/** Columns without a width share what the others leave. */
export function sharesOf(
  columns: readonly {
    readonly field: string;
    readonly width?: number;
    readonly least: number;
    readonly widest: number;
  }[],
  space: number,
): ReadonlyMap<string, number> {
  const free = columns
    .filter(({ width }) => width === undefined)
    .toSorted((a, b) => a.widest - b.widest || b.least - a.least);
  let left = columns.reduce((rest, { width = 0, widest }) => rest - Math.min(width, widest), space);
  return new Map(
    free.map(({ field, least, widest }, i) => {
      const even = Math.max(least, left / (free.length - i));
      const share = Math.floor(Math.min(even, widest));
      left -= share;
      return [field, share];
    }),
  );
}
