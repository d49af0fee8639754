/** A child in the list of a group: 1 is asked first. */
export interface Rang {
  ordre: number | null;
  readonly mf_id: string | null;
}

const placeOf = ({ ordre }: Rang): number => ordre ?? 0;
const groupOf = <R extends Rang>(rows: readonly R[], mf_id: string | null): R[] =>
  rows.filter((row) => row.mf_id === mf_id);

/** The place of a child who joins a group's list. */
export const prochainOrdre = (rows: readonly Rang[], mf_id: string | null): number =>
  groupOf(rows, mf_id).length + 1;

/** The row with which this one changes places: the next before it, or after it; none at the end of the list. */
export function voisin<R extends Rang>(rows: readonly R[], row: R, direction: 'up' | 'down'): R | undefined {
  const sign = direction === 'up' ? -1 : 1;
  const distance = (other: R) => sign * (placeOf(other) - placeOf(row));
  return groupOf(rows, row.mf_id)
    .filter((other) => distance(other) > 0)
    .sort((a, b) => distance(a) - distance(b))[0];
}

/** The rows that move up by one when this one leaves the list. */
export const suivants = <R extends Rang>(rows: readonly R[], row: R): R[] =>
  groupOf(rows, row.mf_id).filter((other) => placeOf(other) > placeOf(row));
