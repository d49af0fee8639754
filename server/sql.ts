import { localTime } from './time.ts';

export type SqlValue = string | number | null;

/** A piece of SQL with its values apart, so that nothing written by a person becomes part of the statement. */
export class Sql {
  readonly text: string;
  readonly values: readonly SqlValue[];

  constructor(text: string, values: readonly SqlValue[] = []) {
    this.text = text;
    this.values = values;
  }
}

/** sql`personne_id IN ${ids} AND debut >= ${day()}`: values are bound, lists become lists, pieces fit into one another. */
export function sql(parts: TemplateStringsArray, ...values: readonly unknown[]): Sql {
  const bound: SqlValue[] = [];
  const text = parts.reduce((done, part, i) => done + piece(values[i - 1], bound) + part);
  return new Sql(text, bound);
}

function piece(value: unknown, bound: SqlValue[]): string {
  if (value instanceof Sql) {
    bound.push(...value.values);
    return value.text;
  }
  if (Array.isArray(value)) {
    bound.push(JSON.stringify(value.map(plain)));
    return '(SELECT value FROM json_each(?))';
  }
  bound.push(plain(value));
  return '?';
}

function plain(value: unknown): SqlValue {
  if (value === null || value === undefined) return null;
  if (typeof value === 'boolean') return value ? 1 : 0;
  if (value instanceof Date) return localTime(value);
  if (typeof value === 'string' || typeof value === 'number') return value;
  throw new TypeError('Not a value for SQL');
}

export const join = (parts: readonly Sql[], separator: string): Sql =>
  new Sql(
    parts.map((part) => part.text).join(separator),
    parts.flatMap((part) => part.values),
  );

export const quote = (name: string): string => `"${name.replaceAll('"', '""')}"`;
