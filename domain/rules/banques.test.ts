import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Banque, banquesEmploye, type Calcul, soldesCourants, type Transaction } from './banques.ts';
import { getDuree, toHH_MM } from './durees.ts';

const [overtime, taken] = [1, 2];
const calcul = (horairecode_id: number, type: number, values: Partial<Calcul> = {}): Calcul => ({
  id: 1,
  horairecode_id,
  type,
  date_debut: '2025-01-01T00:00:00',
  date_fin: null,
  multiple: null,
  ...values,
});
const banque: Banque = {
  id: 7,
  description: 'Temps accumulé',
  minimum: -5,
  maximum: 10,
  banque_calcul: [calcul(overtime, 1, { multiple: 1.5 }), calcul(taken, -1)],
};
const solde = (date: string, minutes: number | null, of = banque) => ({
  banque: of,
  date_solde: `${date}T00:00:00`,
  solde: minutes,
});
/** One hour of work. */
const row = (date: string, horairecode_id = overtime, values: Partial<Transaction> = {}): Transaction => ({
  start_time: `${date}T00:00:00`,
  debut: '2000-01-01T08:00:00',
  fin: '2000-01-01T09:00:00',
  pause_non_remu: null,
  horairecode_id,
  statut: 1,
  type_ft: 0,
  ...values,
});
const april = { start: '2025-04-01T00:00:00', end: '2025-04-14T23:59:59' };

/** What one balance from January on counts. */
const counted = (rows: Transaction[], of = banque) =>
  banquesEmploye([solde('2025-01-01', 0, of)], rows, april)[0]!.soldes[0]!.total_transactions;

for (const [name, rows, expected] of [
  ['a factor', [row('2025-03-03')], 90],
  ['time that is taken', [row('2025-03-03', taken)], -60],
  ['a code without a rule', [row('2025-03-03', 3)], 0],
  ['a removed row', [row('2025-03-03', taken, { statut: 0 })], 0],
  ['before the balance', [row('2024-12-31')], 0],
  ["the employee's row alone", [row('2025-03-03', taken, { type_ft: 1 })], -60],
  [
    "the official row, even removed, stands for the employee's own of that day",
    [
      row('2025-03-03', taken, { type_ft: 1 }),
      row('2025-03-03', taken, { statut: 0 }),
      row('2025-03-04', taken, { type_ft: 1 }),
    ],
    -60,
  ],
  ['a row without end', [row('2025-03-03', taken, { fin: null })], 0],
] as const) {
  test(`hour bank: ${name}`, () => assert.equal(counted([...rows]), expected));
}

for (const [name, rules, expected] of [
  [
    'the later rule gives the direction, the later factor holds',
    [calcul(taken, -1, { multiple: 2 }), calcul(taken, 1, { multiple: 0 })],
    120,
  ],
  [
    'a rule that is not saved yet is the latest',
    [calcul(taken, 1, { id: -1 }), calcul(taken, -1, { id: 9 })],
    60,
  ],
  ['a rule that has ended', [calcul(taken, -1, { date_fin: '2025-03-02T00:00:00' })], 0],
  ['the last day of a rule', [calcul(taken, -1, { date_fin: '2025-03-03T00:00:00' })], -60],
  ['a rule without a start', [calcul(taken, -1, { date_debut: null })], -60],
  ['a rule made during that day', [calcul(taken, -1, { date_debut: '2025-03-03T14:05:00' })], -60],
] as const) {
  test(`rules of a bank: ${name}`, () =>
    assert.equal(counted([row('2025-03-03', taken)], { ...banque, banque_calcul: rules }), expected));
}

test('a balance runs until the next one of its bank; both hold on the day of the change', () => {
  const other = { ...banque, id: 3, description: 'Maladie' };
  const rows = [row('2025-03-31', taken), row('2025-04-01', taken), row('2025-04-20', taken)];
  const soldes = [solde('2025-04-01', 600), solde('2025-01-01', null), solde('2025-05-01', 0, other)];
  const banques = banquesEmploye(soldes, rows, april);
  assert.deepEqual(
    banques.map(({ description, minimum, maximum, soldes: [first] }) => [
      description,
      minimum,
      maximum,
      first!.courant,
    ]),
    [
      ['Maladie', -300, 600, false],
      ['Temps accumulé', -300, 600, true],
    ],
  );
  assert.deepEqual(
    banques[1]!.soldes.map((situation) => [
      situation.description_detail,
      situation.total_transactions,
      situation.used,
      situation.transactions.map((transaction) => transaction.row),
    ]),
    [
      ['2025-01-01 au 2025-04-01', -60, 0, [rows[0]]],
      ['À partir du 2025-04-01', -120, -60, [rows[2], rows[1]]],
    ],
  );
  assert.deepEqual(
    soldesCourants(banques).map(({ available, valid }) => [available, valid]),
    [
      [-60, true],
      [480, true],
    ],
  );
});

test('of two balances of one day the later one holds', () => {
  const corrected = { ...solde('2025-04-01', 600), date_solde: '2025-04-01T14:05:00' };
  const [entry] = banquesEmploye([corrected, solde('2025-04-01', 60)], [row('2025-04-01', taken)], april);
  assert.deepEqual(
    entry!.soldes.map((situation) => [situation.solde, situation.total_transactions]),
    [
      [60, 0],
      [600, -60],
    ],
  );
});

test('an available balance may reach the bounds of its bank, not pass them', () => {
  const valid = (minutes: number) =>
    soldesCourants(banquesEmploye([solde('2025-01-01', minutes)], [], april))[0]!.valid;
  assert.deepEqual([-301, -300, 600, 601].map(valid), [false, true, true, false]);
  const earned = ['2025-03-03', '2025-03-04', '2025-03-05'].map((date, index) =>
    row(date, overtime, { fin: `2000-01-01T${['11:15', '11:15', '11:30'][index]}:00` }),
  );
  const eleven = { ...banque, maximum: 11, banque_calcul: [calcul(overtime, 1, { multiple: 1.1 })] };
  const [full] = soldesCourants(banquesEmploye([solde('2025-01-01', 0, eleven)], earned, april));
  assert.deepEqual([full!.available, full!.valid], [660, true]);
  assert.deepEqual(banquesEmploye([], [row('2025-04-01')], april), []);
});

for (const [from, to, pause, expected] of [
  ['08:00', '16:30', 0.5, 480],
  ['07:15', '07:45', null, 30],
  ['08:00', '16:30', -0.25, 525],
  ['22:00', '06:00', 0, -960],
] as const) {
  test(`from ${from} to ${to} with a pause of ${pause} hours: ${expected} minutes`, () =>
    assert.equal(getDuree(`2025-01-06T${from}:00`, `2025-01-07T${to}:00`, pause), expected));
}

test('minutes as hours', () =>
  assert.deepEqual([65, -65, 120, 30, 0, 67.5].map(toHH_MM), ['1h05', '-1h05', '2h', '0h30', '0h', '1h08']));
