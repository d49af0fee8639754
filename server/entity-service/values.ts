import type { Kind } from '#domain/entities/model';
import { truths } from '../check.ts';
import type { SqlValue } from '../sql.ts';
import { isoDuration, readTime, seconds } from '../time.ts';
import type { Type } from './model.ts';

export const columnTypes: Record<Kind, string> = {
  Int32: 'INTEGER',
  Double: 'REAL',
  Decimal: 'REAL',
  String: 'TEXT COLLATE NOCASE',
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
      return toNumber(truths.get(String(value).toLowerCase()), Number.isFinite);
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

export function fromColumn(kind: Kind, value: SqlValue): unknown {
  if (value === null) return null;
  return kind === 'Boolean' ? value !== 0 : kind === 'Time' ? isoDuration(value as number) : value;
}

const converted = new Map<Type, readonly (readonly [field: string, kind: Kind])[]>();

/** Turns a row of the database, in place, into what rules and answers hold. */
export function fromColumns(type: Type, row: Record<string, SqlValue>): Record<string, unknown> {
  let fields = converted.get(type);
  if (!fields)
    converted.set(
      type,
      (fields = [...type.fields].filter(([, kind]) => kind === 'Boolean' || kind === 'Time')),
    );
  const result: Record<string, unknown> = row;
  for (const [field, kind] of fields) result[field] = fromColumn(kind, row[field]!);
  return result;
}
