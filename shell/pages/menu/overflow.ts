/** How many tabs stand side by side on a page of this width. */
export const maxIcons = (width: number): number =>
  width <= 375 ? 4 : width <= 600 ? 5 : width <= 768 ? 6 : 7;

/** How many stand side by side with their whole names, an icon before each, in so many pixels. */
export function placesFor(tabs: readonly { readonly label: string }[], width: number): number {
  const widths = tabs.map(({ label }) => 56 + 8 * label.length);
  const isFull = widths.reduce((sum, one) => sum + one, 0) > width;
  let left = isFull ? width - 96 : width;
  const count = widths.findIndex((one) => (left -= one) < 0);
  // The one that lists the others stands for two of them at least.
  return isFull ? Math.min(count + 1, tabs.length - 1) : tabs.length;
}

/** When not all entries have a place, the last place goes to a tab that lists the others. */
export function splitTabs<T>(
  entries: readonly T[],
  places: number,
): { tabs: readonly T[]; more: readonly T[] } {
  const count = entries.length > places ? places - 1 : entries.length;
  return { tabs: entries.slice(0, count), more: entries.slice(count) };
}
