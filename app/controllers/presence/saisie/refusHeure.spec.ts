/*
 * Runs `refusHeure` against a day of two stays, 8 to 12 and 13 to 16, with the present fixed at
 * 17:00, then checks its default clock separately.
 */
import { house } from '#kit/timing/house';
import type { Pointage } from '../jour/etat.ts';
import { refusHeure } from './refusHeure.ts';

const at = (time: string) => new Date(`2026-03-02T${time}`);
/**
 * Each punch needs its own `{}`, because `refusHeure` finds its place in the day by identity.
 */
const punch = (typePresence: 'Debut' | 'Fin', time: string) =>
  ({ typePresence, dateHeure: at(time), punch: {} }) as Pointage;
const day = [punch('Debut', '08:00'), punch('Fin', '12:00'), punch('Debut', '13:00'), punch('Fin', '16:00')];

// Touching hours differ: an arrival at 12:00 may follow a departure at 12:00, but may not equal
// its own departure.
test.each([
  [0, '11:59', 'null'],
  [0, '12:00', 'précéder'],
  [1, '08:00', 'suivre'],
  [1, '13:10', 'suivante'],
  [2, '11:50', 'précédent'],
  [2, '12:00', 'null'],
  [3, '12:30', 'suivre'],
  [3, '16:30', 'null'],
  [3, '17:05', 'pas encore'],
  [3, '', 'requise'],
])('punch %i at %s: %s', (index, time, expected) => {
  const refusal = refusHeure(day[index]!, time ? at(time) : null, day, at('17:00').getTime());
  expect(String(refusal)).toContain(expected);
});

test('the clocks of the house say whether an hour has passed, not those of a device further west', () => {
  house.zone = 'Pacific/Kiritimati';
  const soon = new Date(Date.now() + 3_600_000);
  // The empty list leaves no neighbours to compare with, so only the clock decides.
  expect(refusHeure(day[0]!, soon, [])).toBeNull();
  house.zone = '';
  expect(refusHeure(day[0]!, soon, [])).toContain('pas encore');
});
