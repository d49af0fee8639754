import assert from 'node:assert/strict';
import { test } from 'node:test';
import { weekOfCycle } from './cycle.ts';
import { isExpected, semainesOf, type Semaine } from './ententes.ts';

const date = (text: string) => new Date(`${text}T12:00:00`);

for (const [start, day, week] of [
  ['2025-01-08', '2025-01-05', 1],
  ['2025-01-08', '2025-01-13', 2],
  ['2025-01-08', '2025-01-20', 1],
  ['2025-01-08', '2025-01-04', 0],
  ['2025-02-26', '2025-03-10', 1],
] as const) {
  test(`a two-week schedule from ${start}: ${day} is in week ${week}`, () =>
    assert.equal(weekOfCycle(date(start), date(day), 2, 0), week));
}

const days = { lundi: 0, mardi: 0, mercredi: 0, jeudi: 0, vendredi: 0, samedi: 0, dimanche: 0 };
const semaines: Semaine[] = [
  { ...days, semaine: 1, vendredi: 1 },
  { ...days, semaine: 2, lundi: 1 },
  { ...days, semaine: null, lundi: 1 },
];

test('an agreement holds from its first to its last day, week after week of its cycle', () => {
  const entente = { date_debut: date('2024-01-10'), date_fin: date('2024-01-26'), periodicite: null };
  const weekAt = (day: string) => semainesOf(entente, semaines, date(day)).map(({ semaine }) => semaine);
  assert.deepEqual(
    ['2024-01-09', '2024-01-10', '2024-01-14', '2024-01-15', '2024-01-21', '2024-01-26', '2024-01-27'].map(
      weekAt,
    ),
    [[], [1], [1], [2], [2], [1], []],
  );
  assert.deepEqual(semainesOf({ ...entente, periodicite: 3 }, semaines, date('2024-01-25')), []);
});

test('an agreement of three weeks that is set back to every week expects the child each week alike', () => {
  const entente = { date_debut: date('2024-01-08'), date_fin: null, periodicite: 1 };
  const weeks = ['2024-01-08', '2024-01-15', '2024-01-22'].map((day) =>
    semainesOf(entente, semaines, date(day)),
  );
  assert.deepEqual(weeks, [[semaines[0]], [semaines[0]], [semaines[0]]]);
});

test('a child is expected on the days that its week ticks', () => {
  assert.equal(isExpected(semaines[0]!, date('2024-01-12')), true);
  assert.equal(isExpected(semaines[0]!, date('2024-01-11')), false);
});
