import { valueAt } from '#kit/grid/column';
import { fold } from '#kit/text/fold';

/** The rows in the order of `fields`, each a path with an optional ` desc`; French texts stand where a reader looks for them. */
export function sorted<Row extends object>(rows: Row[], fields: string | undefined): Row[] {
  const columns = (fields ?? '')
    .split(',')
    .map((field) => field.trim())
    .filter(Boolean)
    .map((field) => {
      const [path, direction] = field.split(/\s+/);
      return { path: path!, sign: direction?.toLowerCase() === 'desc' ? -1 : 1 };
    });
  if (!columns.length) return rows;
  return rows
    .map((row) => ({ row, values: columns.map(({ path }) => comparable(valueAt(row, path))) }))
    .sort((a, b) => {
      for (const [index, { sign }] of columns.entries()) {
        const order = compare(a.values[index], b.values[index]);
        if (order) return order * sign;
      }
      return 0;
    })
    .map(({ row }) => row);
}

function comparable(value: unknown): string | number | null {
  if (value === null || value === undefined) return null;
  if (value instanceof Date) return value.getTime();
  return typeof value === 'string' ? textKey(value) : Number(value);
}

const keys = new Map<string, string>();

/** Comparing folded texts is far quicker than a collator on thousands of names; each is folded once. */
function textKey(text: string): string {
  let key = keys.get(text);
  if (key === undefined) {
    const time = /^P(?:T(?:(\d+)H)?(?:(\d+)M)?(?:(\d+)S)?)?$/.exec(text);
    // PT10H comes after PT8H.
    key = time
      ? `p${time
          .slice(1)
          .map((part) => (part ?? '').padStart(4, '0'))
          .join('')}`
      : fold(text);
    if (text.length < 100) keys.set(text, key);
  }
  return key;
}

function compare(a: string | number | null, b: string | number | null): number {
  if (a === b) return 0;
  if (a === null || b === null) return a === null ? -1 : 1;
  return a < b ? -1 : 1;
}
