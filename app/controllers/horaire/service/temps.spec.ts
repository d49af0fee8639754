/*
 * Checks which pauses refusPause refuses, also past midnight and without hours.
 */
import { heureDeDuree, refusPause } from './temps.ts';

// A pause equal to the shift is already refused, as 8 of 8 hours; PT22H to PT6H runs into the next
// day.
test.for([
  ['PT8H', 'PT16H', 0.5, false],
  ['PT8H', 'PT16H', 30, true],
  ['PT8H', 'PT16H', 8, true],
  ['PT22H', 'PT6H', 1, false],
  ['PT22H', 'PT6H', 8.5, true],
  [null, null, 1, false],
] as const)(
  'of a shift from %s to %s, a pause of %s hours is too long: %s',
  ([debut, fin, pause, refused]) => {
    const quart = { debut: heureDeDuree(debut), fin: heureDeDuree(fin), pause };
    expect(!!refusPause(quart)).toBe(refused);
  },
);
