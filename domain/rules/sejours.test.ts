import assert from 'node:assert/strict';
import { test } from 'node:test';
import { minutesPresence, sejoursOf } from './sejours.ts';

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

for (const [name, sejours, expected] of [
  ['home for lunch', ['08:00-12:00', '13:00-17:00'], 480],
  ['recorded twice', ['08:00-17:00', '09:00-16:00'], 540],
  ['one stay runs into the next', ['12:00-17:00', '08:00-13:00'], 540],
  ['nobody has recorded the departure', ['08:00-'], 0],
] as const) {
  test(`minutes of presence: ${name}`, () => {
    const at = (time: string | undefined) => (time ? `2026-03-02T${time}:00` : null);
    const stays = sejours.map((sejour) => sejour.split('-'));
    const times = stays.map(([debut, fin]) => ({ start_time: at(debut), end_time: at(fin) }));
    assert.equal(minutesPresence(times), expected);
  });
}
