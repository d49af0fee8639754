import { Predicate } from 'breeze-client';

const comparisons = new Set(['eq', 'ne', 'gt', 'ge', 'lt', 'le', 'in', 'startswith', 'endswith', 'contains']);

/**
 * The entity client's form of a condition such as `{ statut: 208, date_depart: { ge: debut }, or: [{ … }, { … }] }`,
 * with `{ personne: { … } }` for a related row and `{ contrats: { any: { … } } }` for a list of them.
 */
export function toPredicate(where: object | undefined, path = ''): Predicate | undefined {
  const parts = Object.entries(where ?? {}).flatMap(([name, test]): Predicate[] => {
    if (test === undefined) return [];
    if (name === 'not') return given([toPredicate(test, path)]).map((part) => part.not());
    if (name === 'and' || name === 'or') {
      const choices = given((test as object[]).map((part) => toPredicate(part, path)));
      return choices.length ? [Predicate[name](choices)] : [];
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
  if (name === 'any' || name === 'all') return [new Predicate(field, name, toPredicate(inner) as never)];
  return given([toPredicate(test, `${field}.`)]);
}

/** Marked as a value: the client would otherwise take a text that is also a field's name for that field. */
const literal = (field: string, operator: string, value: unknown): Predicate =>
  new Predicate(field, operator, Array.isArray(value) ? value : { value, isLiteral: true });

const given = (parts: readonly (Predicate | undefined)[]): Predicate[] =>
  parts.filter((part) => part !== undefined);
