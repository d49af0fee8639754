import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dayNumber } from './cycle.ts';
import { expandPeriodes, type JourPlanifie, quartDuModele } from './modeles.ts';

const date = (text: string) => new Date(`${text}T00:00:00`);
const jour = (semaine: number, weekday: number, values: Partial<JourPlanifie> = {}): JourPlanifie => ({
  semaine,
  jour: weekday,
  horaire_base_modele_id: null,
  installation_id: 5,
  debut: '2000-01-01T07:30:00',
  fin: '2000-01-01T16:00:00',
  horairecode: { color: '#FF00AA00', font_color: '#80FFFFFF' },
  ...values,
});
const open = { date_debut_horaire: null, date_fin_horaire: null };

const first = jour(1, 1);
const second = jour(2, 1);
const jours = [first, second, jour(1, 0, { horaire_base_modele_id: 1 }), jour(2, 0)];
for (const [name, modele, start, day, expected] of [
  ['the first week holds the start', { cycle_horaire: 14, ...open }, '2025-01-08', '2025-01-06', first],
  ['the next one follows', { cycle_horaire: 14, ...open }, '2025-01-08', '2025-01-13', second],
  ['then the cycle begins again', { cycle_horaire: 14, ...open }, '2025-01-08', '2025-01-20', first],
  ['also when the clocks change', { cycle_horaire: 14, ...open }, '2025-02-26', '2025-03-10', first],
  ['Sunday begins a week', { cycle_horaire: 14, ...open }, '2025-01-08', '2025-01-12', jours[3]],
  ['a row under another is no shift', { cycle_horaire: 14, ...open }, '2025-01-08', '2025-01-19', null],
  ['no cycle', { cycle_horaire: 0, ...open }, '2025-01-08', '2025-01-06', null],
  ['before the first week', { cycle_horaire: 7, ...open }, '2025-01-08', '2024-12-30', null],
  [
    'a model that has ended',
    { cycle_horaire: 7, date_debut_horaire: null, date_fin_horaire: '2025-01-12T00:00:00' },
    '2025-01-08',
    '2025-01-13',
    null,
  ],
  [
    'the last day of a model',
    { cycle_horaire: 7, date_debut_horaire: null, date_fin_horaire: '2025-01-13T00:00:00' },
    '2025-01-08',
    '2025-01-13',
    first,
  ],
] as const) {
  test(`an employee's shift by a model: ${name}`, () =>
    assert.equal(quartDuModele(modele, jours, { debut: date(start), date: date(day) }), expected));
}

test('periods expanded over a range: shifts of the installation, and a place for every other day', () => {
  const modele = {
    cycle_horaire: 14,
    horaire_base_modele: [
      jour(1, 0),
      jour(2, 1, { debut: null }),
      jour(1, 3, { installation_id: 6 }),
      jour(1, 4, { horaire_base_modele_id: 9 }),
    ],
  };
  const periode = {
    date_debut: date('2024-01-03'),
    date_fin_periode: date('2024-01-09'),
    horaire_base: [{ cycle_horaire: null, horaire_base_modele: [jour(1, 1)] }, modele],
  };
  const range = { start: date('2023-12-01'), end: date('2024-02-01'), installation_id: 5 };
  const [entry, ...others] = expandPeriodes([periode], range);
  assert.equal(others.length, 0);
  assert.equal(entry!.horaire_base, modele);
  const [sunday, monday, ...places] = entry!.horaires;
  // Here the Sunday still belongs to the week of the Monday before it.
  assert.deepEqual(sunday, {
    date: date('2024-01-07'),
    start_time: new Date('2024-01-07T07:30:00'),
    end_time: new Date('2024-01-07T16:00:00'),
    backgroundColor: '#00AA00',
    color: '#80FFFFFF',
    horaire_base_modele: modele.horaire_base_modele[0],
  });
  assert.deepEqual(monday!.start_time, date('2024-01-08'));
  assert.deepEqual(
    places,
    ['03', '04', '05', '06', '09'].map((day) => ({ date: date(`2024-01-${day}`) })),
  );
});

test('periods that follow one another share the entry of a model and leave no day twice', () => {
  const modele = { cycle_horaire: 7, horaire_base_modele: [jour(1, 1)] };
  const periodes = ['2024-01-01', '2024-01-08'].map((start) => ({
    date_debut: date(start),
    date_fin_periode: new Date(date(start).setDate(date(start).getDate() + 6)),
    horaire_base: [modele],
  }));
  const [entry] = expandPeriodes(periodes, {
    start: date('2024-01-01'),
    end: date('2024-01-14'),
    installation_id: 5,
  });
  const days = entry!.horaires.map((quart) => dayNumber(quart.date) - dayNumber(date('2024-01-01')));
  assert.deepEqual(days, [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13]);
});
