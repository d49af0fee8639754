import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cleSemaine, getDebutSemaine, periodePaie } from './periodePaie.ts';

const written = (date: Date) => date.toLocaleDateString('sv-SE');

for (const [name, cycle, pay_week, date, start, end] of [
  ['two weeks that begin on a Wednesday', '2026-01-07', 2, '2026-01-15', '2026-01-07', '2026-01-20'],
  ['before the cycle began', '2026-01-07', 2, '2026-01-06', '2025-12-24', '2026-01-06'],
  ['one week before that', '2026-01-07', 2, '2025-12-31', '2025-12-24', '2026-01-06'],
  ['single weeks', '2026-01-07', 1, '2026-01-15', '2026-01-14', '2026-01-20'],
  ['no cycle: this week and the next', null, 2, '2026-01-14', '2026-01-11', '2026-01-24'],
  ['over the change of the clocks', '2026-03-01', 2, '2026-03-20', '2026-03-15', '2026-03-28'],
] as const) {
  test(`pay period: ${name}`, () => {
    const param = { pay_week, date_debut_cycle_paie: cycle && `${cycle}T00:00:00` };
    const periode = periodePaie(param, `${date}T13:20:00`);
    assert.deepEqual([written(periode.start), written(periode.end)], [start, end]);
    assert.deepEqual([periode.start.getHours(), periode.end.getHours()], [0, 23]);
    assert.equal(getDebutSemaine(param, `${date}T13:20:00`).getHours(), 13);
  });
}

test('weeks are numbered from Sunday, and the first one holds 1 January', () => {
  const keys = ['2025-12-27', '2025-12-28', '2026-01-04', '2026-12-27', '2026-12-20'];
  assert.deepEqual(
    keys.map((date) => cleSemaine(new Date(`${date}T00:00:00`))),
    ['2025-52', '2026-01', '2026-02', '2027-01', '2026-52'],
  );
});
