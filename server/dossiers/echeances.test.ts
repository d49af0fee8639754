import assert from 'node:assert/strict';
import { test } from 'node:test';
import { rappelStatut } from './echeances.ts';

const month = { frequence: 195, unite: 1 };

for (const [name, today, expected] of [
  ['too early', '2027-02-27T00:00:00', 0],
  ['a month before, in a shorter month', '2027-02-28T00:00:00', 1],
  ['on the day itself', '2027-03-31T00:00:00', 1],
  ['a day late', '2027-04-01T00:00:00', 2],
] as const) {
  test(`the reminder of a due date: ${name}`, () =>
    assert.equal(rappelStatut('2027-03-31T00:00:00', month, today), expected));
}
