import assert from 'node:assert/strict';
import { test } from 'node:test';
import { joursEnDouble, joursSansDepart } from './feuilleTemps.ts';

const row = (date: string, debut: string | null, fin: string | null, statut = 1) => ({
  start_time: `${date}T00:00:00`,
  debut: debut && `${date}T${debut}:00`,
  fin: fin && `${date}T${fin}:00`,
  statut,
});

test('hours that two counted rows of one day share are told, and no others', () => {
  const rows = [
    ...[row('2027-01-06', '12:00', '18:00'), row('2027-01-06', '08:00', '12:30')],
    ...[row('2027-01-04', '08:00', '16:00'), row('2027-01-04', '09:00', '10:00')],
    // One begins as the other ends; one was taken away; one is not filled in yet; another day.
    ...[row('2027-01-05', '08:00', '12:00'), row('2027-01-05', '12:00', '16:00')],
    ...[row('2027-01-07', '08:00', '16:00'), row('2027-01-07', '09:00', '10:00', 0)],
    ...[row('2027-01-08', '08:00', '16:00'), row('2027-01-08', null, null)],
  ];
  assert.deepEqual(joursEnDouble(rows), ['2027-01-04', '2027-01-06']);
});

test('the days of stays without a departure are told, unless their hours are noted', () => {
  const sejour = (date: string, debut: string, fin: string | null) => ({
    start_time: `${date}T${debut}:00`,
    end_time: fin && `${date}T${fin}:00`,
  });
  const sejours = [
    sejour('2027-01-06', '08:00', null),
    sejour('2027-01-04', '08:00', '12:00'),
    sejour('2027-01-04', '13:00', null),
    sejour('2027-01-05', '08:00', '16:00'),
    sejour('2027-01-07', '08:00', null),
  ];
  const rows = [row('2027-01-04', '08:00', '12:00'), row('2027-01-07', '08:15', '16:00')];
  assert.deepEqual(joursSansDepart(sejours, rows), ['2027-01-04', '2027-01-06']);
});
