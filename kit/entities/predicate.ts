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

/** Whether the condition looks into related rows. */
export const looksFurther = (where: object | undefined): boolean =>
  Object.entries(where ?? {}).some(([name, test]) => {
    if (name === 'not') return looksFurther(test);
    if (name === 'and' || name === 'or') return (test as object[]).some(looksFurther);
    return isRecord(test) && !isComparison(test);
  });

const isRecord = (test: unknown): test is object =>
  typeof test === 'object' && test !== null && !(test instanceof Date);
const isComparison = (test: object): boolean => Object.keys(test).every((name) => comparisons.has(name));

function compare(field: string, test: unknown): Predicate[] {
  if (!isRecord(test)) return [literal(field, 'eq', test)];
  const entries = Object.entries(test);
  if (isComparison(test)) return entries.map(([operator, value]) => literal(field, operator, value));
  const [[name, inner]] = entries;
  if (name === 'any' || name === 'all') return [new Predicate(field, name, toPredicate(inner))];
  return given([toPredicate(test, `${field}.`)]);
}

/** Marked as a value: the client would otherwise take a text that is also a field's name for that field. */
const literal = (field: string, operator: string, value: unknown): Predicate =>
  new Predicate(field, operator, Array.isArray(value) ? value : { value, isLiteral: true });

const given = (parts: readonly (Predicate | undefined)[]): Predicate[] =>
  parts.filter((part) => part !== undefined);
