interface Placed {
  readonly ordre: number;
}

export const inOrder = <T extends Placed>(items: readonly T[]): T[] =>
  items.toSorted((a, b) => a.ordre - b.ordre);

/** The list with an item one place further down, or up: it changes numbers with its neighbour. At the end nothing moves. */
export function moved<T extends Placed>(items: readonly T[], item: T, by: 'up' | 'down'): readonly T[] {
  const sign = by === 'up' ? -1 : 1;
  const [neighbour] = items
    .filter(({ ordre }) => (ordre - item.ordre) * sign > 0)
    .sort((a, b) => (a.ordre - b.ordre) * sign);
  if (!neighbour) return items;
  const orders = new Map([
    [item, neighbour.ordre],
    [neighbour, item.ordre],
  ]);
  return items.map((one) => (orders.has(one) ? { ...one, ordre: orders.get(one)! } : one));
}

/** Numbers from 1, without gaps, in the order that the items have. */
export function renumbered<T extends Placed>(items: readonly T[]): readonly T[] {
  const places = new Map(inOrder(items).map((item, i) => [item, i + 1]));
  return items.map((item) => ({ ...item, ordre: places.get(item)! }));
}

export const nextOrder = (items: readonly Placed[]): number =>
  Math.max(0, ...items.map(({ ordre }) => ordre)) + 1;
