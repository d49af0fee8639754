import assert from 'node:assert/strict';
import { test } from 'node:test';
import { prochaineFete } from './anniversaires.ts';

for (const [name, naissance, today, expected] of [
  ['is today', '2023-05-04', '2027-05-04', '2027-05-04'],
  ['was yesterday', '2023-05-04', '2027-05-05', '2028-05-04'],
  ['falls on a day that this year has not', '2024-02-29', '2027-02-10', '2027-02-28'],
  ['falls on a day that this year has', '2024-02-29', '2028-02-28', '2028-02-29'],
  ['is not the day of the birth', '2027-05-04', '2027-05-04', '2028-05-04'],
  ['comes a year after a birth that is still awaited', '2027-05-04', '2027-01-02', '2028-05-04'],
] as const) {
  test(`a birthday that ${name}`, () =>
    assert.equal(prochaineFete(`${naissance}T00:00:00`, `${today}T00:00:00`), `${expected}T00:00:00`));
}
