import assert from 'node:assert/strict';
import { test } from 'node:test';
import { anneesScolaires } from './anneeScolaire.ts';

for (const [day, year] of [
  ['2026-08-31T12:00', '2025-2026'],
  ['2026-09-01T00:00', '2026-2027'],
  ['2027-01-15T12:00', '2026-2027'],
] as const) {
  test(`on ${day} the school year ${year} comes first`, () => {
    const years = anneesScolaires(new Date(day));
    assert.equal(years[0]!.description, year);
    assert.equal(years.length, 10);
  });
}
