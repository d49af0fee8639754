import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { codeJour, etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { careOf, situation } from '../personnes/priseEnCharge.ts';
import { beginAgreements, expectedOn, joursEntente, joursPrevus } from './ententes.ts';
import { enfantsOf } from './enfantsPrevus.ts';
import { semaineImprimee } from './horairesEnfants.report.ts';
import type { Session } from '../session.ts';
import { backend } from '../testing.ts';
import { at, day } from '../time.ts';

const { cpe } = backend.databases;
const user = {
  client: 'cpe',
  personneTypeId: typePersonne.utilisateur,
  roles: new Set([1]),
} as unknown as Session;

test('a child changes group on the day when her new agreement begins, though the old one has no end', () => {
  const personne_id = cpe.save('personne', { prenom: 'Zoé', personne_type_id: -1, statut: 208 }).id;
  const [before, after] = cpe.all('milieu_familial').map(({ id }) => id!);
  const workdays = { lundi: 1, mardi: 1, mercredi: 1, jeudi: 1, vendredi: 1, samedi: 1, dimanche: 1 };
  for (const [mf_id, date_debut, own] of [
    [before, day(-30), workdays],
    [after, day(3), { ...workdays, [weekdays[new Date(day(4)).getDay()]!]: 0 }],
  ] as const) {
    const { id: contrat_id } = cpe.save('contrat', { personne_id, mf_id, date_debut, periodicite: 1 });
    cpe.save('contrat_detail', { contrat_id, semaine: 1, ...own });
  }
  const jours = joursEntente(cpe, day(2), day(4), personne_id);
  assert.deepEqual(
    jours.map(({ code, contrat }) => [code, contrat.mf_id]),
    [
      ['P', before],
      ['P', after],
      ['', after],
    ],
  );

  // Whoever writes to a group reaches those who are in it on that day.
  const groups = (start: string, end: string) =>
    careOf(cpe, user, { start, end }).find(({ enfant }) => enfant.id === personne_id)!.groups;
  assert.deepEqual(groups(day(2), day(2)), [before]);
  assert.deepEqual(groups(day(3), day(3)), [after]);
  assert.deepEqual(groups(day(2), day(3)), [before, after]);
  const care = careOf(cpe, user, { start: day(-30) }).find(({ enfant }) => enfant.id === personne_id)!;
  assert.deepEqual([situation.current, situation.upcoming].map(care.groupsIn), [[before], [after]]);

  const groupe = () => cpe.one('personne', { id: personne_id })!.mf_id;
  assert.equal(groupe(), before);
  mock.timers.enable({ apis: ['Date'], now: new Date(`${day(40).slice(0, 10)}T08:00:00`) });
  // The server was off meanwhile.
  beginAgreements(cpe, day(-40));
  mock.timers.reset();
  assert.equal(groupe(), after);
});

test('a child stands on the lists of the place that her agreement names, and on some days on those of another', () => {
  const personne_id = cpe.save('personne', { prenom: 'Tom', personne_type_id: -1, installation_id: 100 }).id;
  const place = () => cpe.one('personne', { id: personne_id })!.installation_id;
  const { id: contrat_id } = cpe.save('contrat', { personne_id, date_debut: day(-7), installation_id: 101 });
  cpe.settle();
  assert.equal(place(), 101);
  const today = weekdays[new Date(day()).getDay()]!;
  cpe.save('contrat_detail', { contrat_id, semaine: 1, [today]: 1, installation_id: 100 });
  beginAgreements(cpe, day());
  assert.equal(place(), 100);
  mock.timers.enable({ apis: ['Date'], now: new Date(`${day(1).slice(0, 10)}T08:00:00`) });
  beginAgreements(cpe, day());
  mock.timers.reset();
  assert.equal(place(), 101);
});

test('a child who leaves is expected until her last day, and then on no list, though her agreement has no end', () => {
  const [{ personne_id }] = joursEntente(cpe, day(), day(6)).map(({ contrat }) => contrat) as [
    Row<'contrat'>,
  ];
  const expected = (start: string, end: string) => joursEntente(cpe, start, end, personne_id).length;
  const isListed = (date: string) =>
    careOf(cpe, user, { start: date, end: date }).some(({ enfant }) => enfant.id === personne_id);

  cpe.save('personne', { id: personne_id, date_depart: day(2) });
  assert.deepEqual([expected(day(), day(2)), expected(day(3), day(6))], [3, 0]);
  assert.deepEqual([isListed(day(2)), isListed(day(3))], [true, false]);
  const isPlanned = (paramDateDebut: string) =>
    enfantsOf(cpe, { paramDateDebut }).some(({ enfant }) => enfant.id === personne_id);
  assert.deepEqual([isPlanned(day(2)), isPlanned(day(3))], [true, false]);

  cpe.save('personne', { id: personne_id, date_depart: null, statut: etat.archive });
  assert.deepEqual([expected(day(-3), day(-1)), expected(day(), day(6))], [3, 0]);
  // As if it had been done two days ago.
  cpe.prepare('UPDATE _cloture SET date = ? WHERE personne_id = ?').run(day(-2), personne_id);
  assert.equal(expected(day(-3), day(6)), 2);
});

test('a child whose file is made days before is expected from her first day on; what she had before stays', () => {
  const date_embauche = day(3);
  const personne_id = cpe.save('personne', { personne_type_id: typePersonne.enfant, date_embauche }).id;
  const everyDay = Object.fromEntries(weekdays.map((name) => [name, 1]));
  for (const [from, to] of [
    [-9, -8],
    [0, null],
  ] as const) {
    const period = { date_debut: day(from), date_fin: to && day(to) };
    const { id: contrat_id } = cpe.save('contrat', { personne_id, ...period, periodicite: 1 });
    cpe.save('contrat_detail', { contrat_id, semaine: 1, ...everyDay });
  }
  assert.deepEqual(
    joursEntente(cpe, day(-9), day(4), personne_id).map(({ date }) => date),
    [-9, -8, 3, 4].map((offset) => day(offset)),
  );
});

test('a child who comes back is expected again, on no day between, and on the days of her earlier stay', () => {
  const enfant = { personne_type_id: typePersonne.enfant, statut: etat.actif, date_depart: day(-4) };
  const personne_id = cpe.save('personne', { ...enfant, date_embauche: day(-1) }).id;
  const { id: contrat_id } = cpe.save('contrat', { personne_id, date_debut: day(-9), periodicite: 1 });
  const everyDay = Object.fromEntries(weekdays.map((name) => [name, 1]));
  cpe.save('contrat_detail', { contrat_id, semaine: 1, ...everyDay });
  cpe.save('presence_histo', { personne_id, start_time: at(day(-4), '08:00'), statut: 0 });
  const dates = () => joursEntente(cpe, day(-6), day(1), personne_id).map(({ date }) => date);
  const expected = [-6, -5, -4, -1, 0, 1].map((offset) => day(offset));
  assert.deepEqual(dates(), expected);
  // Whoever takes the old departure away changes nothing of what was.
  cpe.save('personne', { id: personne_id, date_depart: null });
  assert.deepEqual(dates(), expected);
});

test('on a day on which the house is closed nobody is expected', () => {
  const date = '2024-03-05T00:00:00';
  const { id: personne_id } = cpe.save('personne', {
    prenom: 'Ève',
    personne_type_id: -1,
    statut: etat.actif,
  });
  const contrat = cpe.save('contrat', { personne_id, date_debut: date, date_fin: date });
  cpe.save('contrat_detail', { contrat_id: contrat.id, semaine: 1, mardi: 1 });
  assert.ok(expectedOn(cpe, date).some((jour) => jour.contrat.personne_id === personne_id));
  const { id } = cpe.save('ferie', { date_ferie: date });
  assert.deepEqual(expectedOn(cpe, date), []);
  cpe.remove('ferie', { id });
});

test('a child who is planned beyond her agreement is expected like the others, once, until she has left', () => {
  const personne_id = cpe.save('personne', { personne_type_id: -1, statut: etat.actif }).id!;
  const contrat = cpe.save('contrat', { personne_id, date_debut: '2024-03-04T00:00:00', periodicite: 1 });
  cpe.save('contrat_detail', { contrat_id: contrat.id, semaine: 1, lundi: 1 });
  for (const [date, horairecode_id] of [
    ['2024-03-04', codeJour.confirme],
    ['2024-03-05', codeJour.remplacement],
    ['2024-03-06', codeJour.vacances],
    ['2024-03-07', codeJour.confirme],
  ] as const)
    cpe.save('horaire', { personne_id, type: 0, start_time: `${date}T00:00:00`, horairecode_id, mf_id: 'A' });
  const expected = () =>
    joursPrevus(cpe, '2024-03-04', '2024-03-08')
      .filter((jour) => jour.contrat.personne_id === personne_id)
      .map(({ date, code, semaine }) => [date.slice(8, 10), code, semaine.mf_id]);
  const before = [
    ['04', 'P', null],
    ['05', 'R', 'A'],
  ];
  assert.deepEqual(expected(), [...before, ['07', 'P', 'A']]);
  cpe.save('personne', { id: personne_id, date_depart: '2024-03-06T00:00:00' });
  assert.deepEqual(expected(), before);
});

test('on paper a week in two groups names them day by day', () => {
  const dates = ['2024-03-04', '2024-03-05', '2024-03-06'].map((date) => `${date}T00:00:00`);
  const prevu = { date: dates[0]!, code: 'P', contrat: { mf_id: 'A' }, semaine: { mf_id: null } };
  const semaine = (planifie: { code: string; mf_id: string }) =>
    semaineImprimee(
      [prevu as never],
      (date) => (date === dates[1] ? planifie : undefined),
      dates,
      (id) => `Groupe ${id}`,
    );
  assert.deepEqual(semaine({ code: 'R', mf_id: 'A' }), ['P', 'R', undefined]);
  assert.deepEqual(semaine({ code: 'R', mf_id: 'B' }), ['P\nGroupe A', 'R\nGroupe B', undefined]);
});

test('a child whose agreement is made shorter is awaited on no day that her parents had confirmed beyond it', () => {
  const personne_id = cpe.save('personne', { personne_type_id: -1, statut: etat.actif }).id!;
  const everyDay = Object.fromEntries(weekdays.map((name) => [name, 1]));
  const agree = (date_debut: string) => {
    const { id: contrat_id } = cpe.save('contrat', { personne_id, date_debut, periodicite: 1 });
    cpe.save('contrat_detail', { contrat_id, semaine: 1, ...everyDay });
    return contrat_id;
  };
  const id = agree(day(-9));
  const confirme = { personne_id, type: 0, horairecode_id: codeJour.confirme };
  for (const offset of [2, 5, 8]) cpe.save('horaire', { ...confirme, start_time: day(offset) });
  cpe.save('horaire', { ...confirme, start_time: day(6), note_employe: 'Part à midi' });
  cpe.atomic(() => {
    cpe.save('contrat', { id, date_fin: day(4) });
    agree(day(7));
  });
  const dates = joursPrevus(cpe, day(2), day(8), personne_id).map(({ date }) => date);
  assert.deepEqual(
    dates,
    [2, 3, 4, 7, 8].map((offset) => day(offset)),
  );
  const left = cpe.all('horaire', { personne_id }).map(({ start_time }) => start_time);
  assert.deepEqual(
    left,
    [2, 8, 6].map((offset) => day(offset)),
  );
});
