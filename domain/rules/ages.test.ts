import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ageEnAnnees, ageEnMois } from './ages.ts';

for (const [name, naissance, date, months, years] of [
  ['on a first birthday', '2026-01-01', '2027-01-01', 12, '1 an'],
  ['on the eve of a birthday', '2024-01-02', '2027-01-01', 35, '2 ans'],
  ['in the week of the birth', '2026-12-30', '2027-01-01', 0, '0 an'],
  ['at 18 months, on 30 September', '2026-03-30', '2027-09-30', 18, '1 an'],
  ['at 18 months in a month that has no such day', '2025-08-31', '2027-02-28', 18, '1 an'],
  ['born on 29 February, in another year', '2024-02-29', '2027-02-28', 36, '3 ans'],
  ['born on 29 February, on the day before', '2024-02-29', '2028-02-28', 47, '3 ans'],
] as const) {
  test(`an age ${name}`, () =>
    assert.deepEqual(
      [ageEnMois(`${naissance}T00:00:00`, date), ageEnAnnees(naissance, date)],
      [months, years],
    ));
}
