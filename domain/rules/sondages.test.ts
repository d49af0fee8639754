import assert from 'node:assert/strict';
import { test } from 'node:test';
import { typeSondage } from '../entities/codes.ts';
import { concerne, estOuvert, estTermine } from './sondages.ts';

const sondage = {
  type: typeSondage.portail,
  dateDebut: '2026-07-06T00:00:00',
  dateFin: '2026-07-10T00:00:00',
  debut_inscription: '2026-06-01T12:00:00',
  fin_inscription: '2026-06-15T00:00:00',
};

for (const [now, open] of [
  ['2026-06-01T11:59', false],
  ['2026-06-01T12:00', true],
  ['2026-06-15T23:00', true],
  ['2026-06-16T00:00', false],
] as const) {
  test(`a survey that opens at noon and ends on the 15th, at ${now}: ${open ? 'open' : 'closed'}`, () =>
    assert.equal(estOuvert(sondage, new Date(now)), open));
}

test('parents answer by SMS up to the last day that is asked about', () => {
  const parSms = { ...sondage, type: typeSondage.sms, fin_inscription: '2012-01-02T00:00:00' };
  const over = ['2026-07-10', '2026-07-11'].map((day) => estTermine(parSms, new Date(`${day}T15:00`)));
  assert.deepEqual(over, [false, true]);
});

test('a survey asks about its first and last day, and those between', () => {
  const asked = ['2026-07-05', '2026-07-06', '2026-07-10', '2026-07-11'].map((day) =>
    concerne(sondage, new Date(`${day}T15:00`)),
  );
  assert.deepEqual(asked, [false, true, true, false]);
});
