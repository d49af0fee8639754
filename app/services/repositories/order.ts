import { valueAt } from '../../../kit/grid/column.ts';

/** The rows in the order of `fields`, each a path with an optional ` desc`; French texts stand where a reader looks for them. */
export function sorted<Row extends object>(rows: Row[], fields: string | undefined): Row[] {
  const keys = (fields ?? '')
    .split(',')
    .map((field) => field.trim())
    .filter(Boolean)
    .map((field) => {
      const [path, direction] = field.split(/\s+/);
      return { path: path!, sign: direction?.toLowerCase() === 'desc' ? -1 : 1 };
    });
  if (!keys.length) return rows;
  return rows
    .map((row) => ({ row, values: keys.map(({ path }) => comparable(valueAt(row, path))) }))
    .sort((a, b) => {
      for (const [index, { sign }] of keys.entries()) {
        const order = compare(a.values[index], b.values[index]);
        if (order) return order * sign;
      }
      return 0;
    })
    .map(({ row }) => row);
}

/** Letters without case and accents: comparing these is far quicker than a collator on thousands of names. */
function comparable(value: unknown): string | number | null {
  if (value === null || value === undefined) return null;
  if (value instanceof Date) return value.getTime();
  if (typeof value !== 'string') return Number(value);
  const time = /^P(?:T(?:(\d+)H)?(?:(\d+)M)?(?:(\d+)S)?)?$/.exec(value);
  // PT10H comes after PT8H.
  if (time)
    return `p${time
      .slice(1)
      .map((part) => (part ?? '').padStart(4, '0'))
      .join('')}`;
  return value.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
}

function compare(a: string | number | null, b: string | number | null): number {
  if (a === b) return 0;
  if (a === null || b === null) return a === null ? -1 : 1;
  return a < b ? -1 : 1;
}
