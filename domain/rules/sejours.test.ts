import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sejoursOf } from './sejours.ts';

for (const [name, arrivees, departs, expected] of [
  ['back after lunch', ['08:00', '13:00'], ['10:00'], ['08:00-10:00', '13:00-']],
  ['a departure at the minute of the arrival closes nothing', ['10:00'], ['10:00'], ['10:00-']],
  ['a second arrival during the stay', ['08:00', '09:00'], ['12:00'], ['08:00-12:00']],
  ['two departures', ['08:00'], ['11:00', '10:00'], ['08:00-10:00']],
  ['a departure alone', [], ['10:00'], []],
] as const) {
  test(`stays: ${name}`, () => {
    const stays = sejoursOf(
      arrivees.map((debut) => ({ debut })),
      departs.map((fin) => ({ fin })),
    );
    assert.deepEqual(
      stays.map(({ arrivee, depart }) => `${arrivee.debut}-${depart?.fin ?? ''}`),
      expected,
    );
  });
}
