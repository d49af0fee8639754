/*
 * Checks the date and order rules at their edges: month ends, the last day itself, and gaps in the
 * order.
 */
import { endFor, endOf, isCurrent, swap } from './tvRules.ts';

/**
 * A time without a zone is read as local; the date alone would be UTC and could fall on another
 * day.
 */
const on = (text: string) => new Date(`${text}T00:00`);

// It is 18:00 and the end is at 00:00 that day, yet the content still counts: days are compared,
// not times.
test.each([
  ['no end', null, true],
  ['ends today', on('2026-03-15'), true],
  ['ended yesterday', on('2026-03-14'), false],
])('%s', (_, date_fin, expected) =>
  expect(isCurrent({ date_fin }, new Date('2026-03-15T18:00'))).toBe(expected),
);

// January 31 plus a month is cut to February 29, and a week from the 9th ends on the 15th, as the
// first day counts.
test.each([
  ['2024-03-15', 'oneMonth', '2024-04-15'],
  ['2024-01-31', 'oneMonth', '2024-02-29'],
  ['2024-12-31', 'twoMonths', '2025-02-28'],
  ['2024-03-09', 'oneWeek', '2024-03-15'],
] as const)('from %s, %s ends on %s and shows as chosen', (start, end, last) => {
  expect(endOf(on(start), end)).toEqual(on(last));
  expect(endFor(on(start), on(last))).toBe(end);
});

test('an end that no choice gives is another one; one before the start counts as a day', () => {
  expect(endFor(on('2024-03-15'), on('2024-04-16'))).toBeUndefined();
  expect(endFor(on('2024-03-15'), on('2024-03-01'))).toBe('oneDay');
});

test('photos change places over a gap that a removed one has left, and stop at the edge', () => {
  const [first, third] = [{ order: 1 }, { order: 3 }];
  expect(swap([first, third], 'order', third, 1)).toBe(false);
  expect(swap([first, third], 'order', third, -1)).toBe(true);
  // The two values are exchanged, not renumbered, so the gap stays.
  expect([first.order, third.order]).toEqual([3, 1]);
});
