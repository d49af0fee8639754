/** Dates in the applications, texts in the back-end: both compare alike. */
type Time = Date | string;

/** Whole minutes from arrival to departure, whatever day the departure names. */
export const minutesSejour = (debut: Time, fin: Time): number =>
  Math.round(((new Date(fin).getTime() - new Date(debut).getTime()) % 86_400_000) / 60_000);

/** Minutes of a day on which the person was there: where stays overlap, as two people have recorded them, each counts once. */
export function minutesPresence(
  sejours: readonly { readonly start_time: Time | null; readonly end_time: Time | null }[],
): number {
  const times = sejours.flatMap(({ start_time, end_time }) => {
    if (!start_time || !end_time) return [];
    const debut = new Date(start_time).getTime() / 60_000;
    return { debut, fin: debut + minutesSejour(start_time, end_time) };
  });
  let [total, until] = [0, -Infinity];
  for (const { debut, fin } of times.sort((a, b) => a.debut - b.debut)) {
    total += Math.max(0, fin - Math.max(debut, until));
    until = Math.max(until, fin);
  }
  return Math.round(total);
}

interface Sejour<A, D> {
  arrivee: A;
  /** Empty while the person is there. */
  depart: D | null;
}

/**
 * Pairs the punches of one person, day and period into stays: a departure closes the arrival before it, and an
 * arrival during a stay counts for nothing.
 */
export function sejoursOf<A extends { debut: Time | null }, D extends { fin: Time | null }>(
  arrivees: readonly A[],
  departs: readonly D[],
): Sejour<A, D>[] {
  const sejours: Sejour<A, D>[] = [];
  const later = (time: Time | null, than: Time | null) => !!time && !!than && time > than;
  const order = (a: Time | null, b: Time | null) => (later(a, b) ? 1 : later(b, a) ? -1 : 0);
  const sorted = departs.toSorted((a, b) => order(a.fin, b.fin));
  for (const arrivee of arrivees.toSorted((a, b) => order(a.debut, b.debut))) {
    if (sejours.some(({ depart }) => !depart || later(depart.fin, arrivee.debut))) continue;
    sejours.push({ arrivee, depart: sorted.find(({ fin }) => later(fin, arrivee.debut)) ?? null });
  }
  return sejours;
}
