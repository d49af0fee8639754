import { monthFrom } from './mois.ts';

test.each([
  ['the same month', new Date(2026, 1, 14), 0, new Date(2026, 1, 1), new Date(2026, 1, 28, 23, 59, 59, 999)],
  [
    'back over the year',
    new Date(2026, 0, 31),
    -1,
    new Date(2025, 11, 1),
    new Date(2025, 11, 31, 23, 59, 59, 999),
  ],
  [
    'onward from a long month',
    new Date(2026, 0, 31),
    1,
    new Date(2026, 1, 1),
    new Date(2026, 1, 28, 23, 59, 59, 999),
  ],
])('whole months: %s', (_, day, months, debut, fin) => {
  expect(monthFrom(day, months)).toEqual({ debut, fin });
});
