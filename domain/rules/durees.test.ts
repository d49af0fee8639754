import assert from 'node:assert/strict';
import { test } from 'node:test';
import { getDuree, minutesQuart, seTouchent } from './durees.ts';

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

test('a pause takes just its minutes off a shift, typed as minutes or as two decimals of an hour', () => {
  const { debut, fin } = quart('10:00', '14:00');
  for (let pause = 1; pause < 60; pause++) {
    for (const hours of [pause / 60, Number((pause / 60).toFixed(2))])
      assert.equal(getDuree(debut, fin, hours), 240 - pause);
  }
});

test('a planned night lasts as the clock shows it, also when clocks change', () => {
  for (const [debut, fin, expected] of [
    ['22:00', '06:00', 450],
    ['16:00', '00:00', 450],
    ['00:00', '06:00', 330],
  ] as const)
    assert.equal(minutesQuart({ ...quart(debut, fin, '2026-11-01'), pause: 0.5 }), expected);
});
