/** When a period of the school day begins and ends, in minutes since midnight. One for special days has no hours. */
type Heures = readonly [debut: number | null, fin: number | null];

/** From morning to evening, special days last. */
export const ordonner = <P>(periodes: readonly P[], heuresOf: (periode: P) => Heures): P[] =>
  // Two without hours differ by NaN.
  periodes.toSorted((a, b) => (heuresOf(a)[0] ?? Infinity) - (heuresOf(b)[0] ?? Infinity) || 0);

/** Minutes before a period in which the first children come to it. */
const avance = 15;

/**
 * The period of a minute; between two periods the one before, and before the first one the first. Where the children of
 * the one before have gone back to class by themselves, whoever comes shortly before the next one comes for that.
 */
export function periodeDe<P extends { readonly depart_auto?: boolean | null }>(
  ordonnees: readonly P[],
  heuresOf: (periode: P) => Heures,
  minute: number,
): P | null {
  const debutOf = (periode: P) => heuresOf(periode)[0] ?? Infinity;
  const started = ordonnees.filter((periode) => debutOf(periode) <= minute);
  const current = started.find((periode) => (heuresOf(periode)[1] ?? -1) >= minute);
  if (current) return current;
  const before = started.at(-1);
  const next = ordonnees[started.length];
  if (before?.depart_auto && next && debutOf(next) - minute <= avance) return next;
  return before ?? next ?? null;
}
