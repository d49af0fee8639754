/** A child in the list of a group: 1 is asked first. */
interface Rang {
  ordre: number | null;
  readonly mf_id: string | null;
}

const placeOf = ({ ordre }: Rang): number => ordre ?? 0;
const groupOf = <R extends Rang>(rows: readonly R[], mf_id: string | null): R[] =>
  rows.filter((row) => row.mf_id === mf_id);

/** The place of a child who joins a group's list. */
export const prochainOrdre = (rows: readonly Rang[], mf_id: string | null): number =>
  1 + Math.max(0, ...groupOf(rows, mf_id).map(placeOf));

/** A group's list as it is with this row one place further, or nothing at its end. */
export function deplacee<R extends Rang>(
  rows: readonly R[],
  row: R,
  direction: 'up' | 'down',
): R[] | undefined {
  const list = groupOf(rows, row.mf_id).sort((a, b) => placeOf(a) - placeOf(b));
  const place = list.indexOf(row);
  const other = list[place + (direction === 'up' ? -1 : 1)];
  return other && list.with(list.indexOf(other), row).with(place, other);
}

/** The rows that move up by one when this one leaves the list. */
export const suivants = <R extends Rang>(rows: readonly R[], row: R): R[] =>
  groupOf(rows, row.mf_id).filter((other) => placeOf(other) > placeOf(row));
