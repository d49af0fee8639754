/** When a period of the school day begins and ends, in minutes since midnight. One for special days has no hours. */
type Heures = readonly [debut: number | null, fin: number | null];

/** From morning to evening, special days last. */
export const ordonner = <P>(periodes: readonly P[], heuresOf: (periode: P) => Heures): P[] =>
  // Two without hours differ by NaN.
  periodes.toSorted((a, b) => (heuresOf(a)[0] ?? Infinity) - (heuresOf(b)[0] ?? Infinity) || 0);

/** The period of a minute; between two periods the one before, and before the first one the first. */
export function periodeDe<P>(
  ordonnees: readonly P[],
  heuresOf: (periode: P) => Heures,
  minute: number,
): P | null {
  const started = ordonnees.filter((periode) => (heuresOf(periode)[0] ?? Infinity) <= minute);
  return (
    started.find((periode) => (heuresOf(periode)[1] ?? -1) >= minute) ??
    started.at(-1) ??
    ordonnees[0] ??
    null
  );
}
