import assert from 'node:assert/strict';
import { test } from 'node:test';
import { duAu, heure } from './french.ts';

test('letters write days and times as people say them', () => {
  assert.deepEqual(
    [
      duAu('2027-07-05T00:00:00', '2027-07-09T00:00:00'),
      duAu('2027-06-28', '2027-07-01'),
      duAu('2027-07-05', '2027-07-05T00:00:00'),
      heure('2027-07-05T07:00:00'),
      heure('15:30'),
    ],
    ['du 5 au 9 juillet', 'du 28 juin au 1er juillet', 'le 5 juillet', '7 h', '15 h 30'],
  );
});
