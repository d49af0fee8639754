/** The address of a request can't name more. */
const most = 40;

/**
 * Whose cards the server is asked for: no names mean everybody of the installation, which only those may ask who see all
 * employees. Null: too many.
 */
export function cardsToPrint(
  chosen: readonly string[],
  listed: number,
  seesAll: boolean,
): readonly string[] | null {
  if (seesAll && chosen.length === listed) return [];
  return chosen.length > most ? null : chosen;
}
