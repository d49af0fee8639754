/**
 * Who stands in for a shift in the end, and the shifts that still wait for somebody: whoever replaces her may be away
 * too, and leaves a shift of her own.
 */
export const remplacementsDe = <
  R extends { readonly id: number | null; readonly personne_id: string | null },
>(
  id: number | null,
  linkedTo: (id: number | null) => readonly R[],
  isAway: (row: R) => boolean,
): R[] =>
  linkedTo(id).flatMap((row) =>
    row.personne_id && isAway(row) ? remplacementsDe(row.id, linkedTo, isAway) : [row],
  );
