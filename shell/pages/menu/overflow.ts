/** How many tabs stand side by side on a page of this width. */
export const maxIcons = (width: number): number =>
  width <= 375 ? 4 : width <= 600 ? 5 : width <= 768 ? 6 : 7;

/** When not all entries have a place, the last place goes to a tab that lists the others. */
export function splitTabs<T>(
  entries: readonly T[],
  places: number,
): { tabs: readonly T[]; more: readonly T[] } {
  const count = entries.length > places ? places - 1 : entries.length;
  return { tabs: entries.slice(0, count), more: entries.slice(count) };
}
