import assert from 'node:assert/strict';
import { test } from 'node:test';
import { getDuree, seTouchent } from './durees.ts';

const quart = (debut: string, fin: string, day = '2027-03-01') => ({
  debut: `${day}T${debut}`,
  fin: `${day}T${fin}`,
});

for (const [name, other, expected] of [
  ['one that begins before the other ends', quart('11:00', '16:00'), true],
  ['one right after the other', quart('12:00', '16:00'), false],
  ['hours kept with another date', quart('08:00', '12:00', '2000-01-01'), true],
  ['one without hours, which is about the whole day', { debut: null, fin: null }, true],
] as const) {
  test(`two shifts at the same hours: ${name}`, () => {
    const morning = quart('08:00', '12:00');
    assert.deepEqual([seTouchent(morning, other), seTouchent(other, morning)], [expected, expected]);
  });
}

test('a pause typed in minutes takes just these minutes off a short shift', () => {
  const { debut, fin } = quart('10:00', '14:00');
  for (let pause = 1; pause < 60; pause++) assert.equal(getDuree(debut, fin, pause / 60), 240 - pause);
});
