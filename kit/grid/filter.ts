import { toTime } from '../fields/write.ts';
import { fold } from '../text/fold.ts';
import type { Kind } from './column.ts';

export type Operator =
  'in' | 'contains' | 'eq' | 'neq' | 'startswith' | 'endswith' | 'gte' | 'gt' | 'lte' | 'lt';

export interface Filter {
  readonly operator: Operator;
  readonly value: unknown;
}

/** The operators of each kind of column, in the order of the menu. */
export const operators: Readonly<Record<Kind, readonly (readonly [Operator, string])[]>> = {
  text: [
    ['contains', 'Contient'],
    ['eq', 'Est égale à'],
    ['neq', "N'est pas égale à"],
    ['startswith', 'Débute par'],
    ['endswith', 'Se termine par'],
  ],
  number: [
    ['eq', 'Est égale à'],
    ['neq', "N'est pas égale à"],
    ['gte', 'Plus grand ou égal'],
    ['gt', 'Plus grand'],
    ['lte', 'Plus petit ou égal'],
    ['lt', 'Plus petit'],
  ],
  date: [
    ['eq', 'Est égale à'],
    ['neq', "N'est pas égale à"],
    ['gte', 'Après ou égal au'],
    ['gt', 'Après le'],
    ['lte', 'Avant ou égal au'],
    ['lt', 'Avant le'],
  ],
  time: [
    ['eq', 'Est égale à'],
    ['neq', "N'est pas égale à"],
    ['gte', 'À partir de'],
    ['gt', 'Après'],
    ['lte', "Jusqu'à"],
    ['lt', 'Avant'],
  ],
  boolean: [
    ['eq', 'Est égale à'],
    ['neq', "N'est pas égale à"],
  ],
  choice: [
    ['eq', 'Est égale à'],
    ['neq', "N'est pas égale à"],
  ],
};

type Comparable = string | number;
const tests: Record<Exclude<Operator, 'in'>, (value: Comparable, wanted: Comparable) => boolean> = {
  contains: (value, wanted) => String(value).includes(String(wanted)),
  startswith: (value, wanted) => String(value).startsWith(String(wanted)),
  endswith: (value, wanted) => String(value).endsWith(String(wanted)),
  eq: (value, wanted) => value === wanted,
  neq: (value, wanted) => value !== wanted,
  gte: (value, wanted) => value >= wanted,
  gt: (value, wanted) => value > wanted,
  lte: (value, wanted) => value <= wanted,
  lt: (value, wanted) => value < wanted,
};

/** Days compare by date whatever their hour; texts as people search them. Nothing is equal only to nothing. */
function comparable(kind: Kind, value: unknown): Comparable {
  if (kind === 'date') return value ? new Date(value as Date).setHours(0, 0, 0, 0) : NaN;
  if (kind === 'number') return value === null || value === undefined || value === '' ? NaN : Number(value);
  if (kind === 'time') return toTime(value as string) || NaN;
  return kind === 'text' ? fold(value) : String(value ?? '');
}

/** The test that a filter stands for. */
export function testOf(kind: Kind, { operator, value }: Filter): (value: unknown) => boolean {
  if (operator === 'in') return (found) => (value as readonly unknown[]).includes(found);
  const test = tests[operator];
  const wanted = comparable(kind, value);
  return (found) => test(comparable(kind, found), wanted);
}
