import { Predicate } from 'breeze-client';

type Plain = string | number | boolean | Date;
interface Comparison<V> {
  readonly eq?: V | null;
  readonly ne?: V | null;
  readonly gt?: V;
  readonly ge?: V;
  readonly lt?: V;
  readonly le?: V;
  readonly in?: readonly V[];
  readonly startswith?: string;
  readonly endswith?: string;
  readonly contains?: string;
}
type Test<V> = V extends Plain
  ? V | Comparison<V>
  : V extends readonly (infer Row)[]
    ? { readonly any: Where<Row> } | { readonly all: Where<Row> }
    : V extends null
      ? null
      : Where<V>;

/**
 * A condition on rows, all of its members together: `{ statut: 208, date_depart: { ge: debut } }`.
 * A related row has its own: `{ personne: { statut: 208 } }`, a list of them `{ contrats: { any: … } }`.
 */
export type Where<Row> = { readonly [Field in keyof Row]?: Test<Row[Field]> } & {
  readonly and?: readonly Where<Row>[];
  readonly or?: readonly Where<Row>[];
  readonly not?: Where<Row>;
};

const comparisons = new Set(['eq', 'ne', 'gt', 'ge', 'lt', 'le', 'in', 'startswith', 'endswith', 'contains']);

/** The condition in the entity client's form; none for an empty one. */
export function toPredicate<Row>(where: Where<Row> | undefined, path = ''): Predicate | undefined {
  const parts = Object.entries(where ?? {}).flatMap(([name, test]): Predicate[] => {
    if (test === undefined) return [];
    if (name === 'not') return all([toPredicate(test as Where<Row>, path)]).map((part) => part.not());
    if (name === 'and') return all((test as Where<Row>[]).map((part) => toPredicate(part, path)));
    if (name === 'or') {
      const choices = all((test as Where<Row>[]).map((part) => toPredicate(part, path)));
      return choices.length ? [Predicate.or(choices)] : [];
    }
    return compare(path + name, test);
  });
  return parts.length > 1 ? Predicate.and(parts) : parts[0];
}

function compare(field: string, test: unknown): Predicate[] {
  if (test === null || typeof test !== 'object' || test instanceof Date) return [literal(field, 'eq', test)];
  const entries = Object.entries(test);
  if (entries.every(([name]) => comparisons.has(name))) {
    return entries.map(([operator, value]) => literal(field, operator, value));
  }
  const [[name, inner]] = entries;
  if (name === 'any' || name === 'all')
    return [new Predicate(field, name, toPredicate(inner as object) as never)];
  return all([toPredicate(test, `${field}.`)]);
}

/** Marked as a value: the client would otherwise take a text that is also a field's name for that field. */
const literal = (field: string, operator: string, value: unknown): Predicate =>
  new Predicate(field, operator, Array.isArray(value) ? value : { value, isLiteral: true });

const all = (parts: readonly (Predicate | undefined)[]): Predicate[] =>
  parts.filter((part) => part !== undefined);
