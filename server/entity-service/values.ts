import type { Kind } from '../../domain/entities/model.ts';
import type { SqlValue } from '../sql.ts';
import { isoDuration, readTime, seconds } from '../time.ts';
import type { Type } from './model.ts';

export const columnTypes: Record<Kind, string> = {
  Int32: 'INTEGER',
  Double: 'REAL',
  Decimal: 'REAL',
  String: 'TEXT',
  Boolean: 'INTEGER',
  DateTime: 'TEXT',
  // In seconds: as texts, PT10H would come before PT8H.
  Time: 'INTEGER',
};

/** A value as a client sends it, in the form of its column; undefined when it does not fit the kind. */
export function toColumn(kind: Kind, value: unknown): SqlValue | undefined {
  if (value === null || value === undefined) return null;
  if (typeof value === 'object') return undefined;
  switch (kind) {
    case 'String':
      return String(value);
    case 'Boolean':
      return { true: 1, '1': 1, false: 0, '0': 0 }[String(value).toLowerCase()];
    case 'DateTime':
      return readTime(String(value));
    case 'Time':
      return seconds(String(value));
    case 'Int32':
      return toNumber(value, (n) => Number.isInteger(n) && Math.abs(n) <= 2 ** 31);
    case 'Double':
      return toNumber(value, Number.isFinite);
    case 'Decimal': {
      const n = toNumber(value, Number.isFinite);
      return n && Math.round(n * 1e4) / 1e4;
    }
  }
}

function toNumber(value: unknown, fits: (n: number) => boolean): number | undefined {
  const n = value === '' ? NaN : Number(value);
  return fits(n) ? n : undefined;
}

type Columns = Record<string, SqlValue>;
type Convert = readonly [field: string, read: (value: number) => unknown];
const converted = new Map<Type, readonly Convert[]>();

/** Turns a row of the database into what rules and answers hold, in place. */
export function fromColumns(type: Type, row: Columns): Record<string, unknown> {
  let list = converted.get(type);
  if (!list) {
    list = [...type.fields].flatMap(([field, kind]): Convert[] =>
      kind === 'Boolean' ? [[field, (n) => n !== 0]] : kind === 'Time' ? [[field, isoDuration]] : [],
    );
    converted.set(type, list);
  }
  const result: Record<string, unknown> = row;
  for (const [field, read] of list) {
    const value = row[field];
    if (value !== null && value !== undefined) result[field] = read(value as number);
  }
  return result;
}
