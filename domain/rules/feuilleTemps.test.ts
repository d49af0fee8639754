import assert from 'node:assert/strict';
import { test } from 'node:test';
import { joursCorriges, joursEnDouble, joursSansDepart } from './feuilleTemps.ts';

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

test('a day is corrected where its submitted hours are not those that are paid', () => {
  const row = (day: number, type_ft: number, values: object = {}) => ({
    start_time: `2027-01-0${day}T00:00:00`,
    debut: '2000-01-01T08:00:00',
    fin: '2000-01-01T16:00:00',
    ...{ pause_non_remu: 0, horairecode_id: 1, installation_id: 1, fonction_id: 1 },
    ...{ statut: 1, type_ft, approuve_employe: true, ...values },
  });
  const [own, official] = [1, 0];
  const rows = [
    ...[row(4, own), row(4, official, { debut: '2000-01-01T07:00:00', fin: '2000-01-01T15:00:00' })],
    ...[row(5, own), row(5, official, { pause_non_remu: 0.5 })],
    ...[row(6, own), row(6, official, { statut: 0 })],
    ...[row(7, own, { approuve_employe: false }), row(7, official, { horairecode_id: 2 })],
    row(8, own),
  ];
  assert.deepEqual(joursCorriges(rows), ['2027-01-05', '2027-01-06']);
});
