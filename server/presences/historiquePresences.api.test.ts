import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour } from '#domain/entities/codes';
import { errorCode, type Refus, type SemaineEnfant } from '#domain/rules/semaineEnfant';
import { backend, signIn } from '../testing.ts';
import { at, day } from '../time.ts';

const direction = await signIn('direction');
const { cpe } = backend.databases;
/** Long past: there the demonstration has neither records nor holidays. */
const lundi = '2024-03-04T00:00:00';
const [debut, fin] = [lundi, day(6, lundi)];
let children = 0;

/** A child who is expected from Monday to Thursday, with an empty week. */
function enfant(): string {
  const id = `semaine ${children++}`;
  cpe.atomic(() => {
    cpe.save('personne', {
      id,
      nom: 'Roy',
      prenom: id,
      personne_type_id: -1,
      statut: 208,
      installation_id: 100,
    });
    const contrat = cpe.save('contrat', { personne_id: id, date_debut: lundi, periodicite: 1 });
    const jours = { lundi: 1, mardi: 1, mercredi: 1, jeudi: 1 };
    cpe.save('contrat_detail', { contrat_id: contrat.id, semaine: 1, ...jours });
  });
  return id;
}
const punch = (personne_id: string, jour: number, arrival: string, departure?: string) => {
  const row = { personne_id, installation_id: 100, date: day(jour, lundi) };
  cpe.save('presence_debuts', { ...row, debut: at(row.date, arrival) });
  if (departure) cpe.save('presence_fins', { ...row, fin: at(row.date, departure) });
};
const recorded = (personne_id: string) =>
  cpe
    .all('presence_histo', { personne_id })
    .sort((a, b) => a.start_time!.localeCompare(b.start_time!))
    .map((row) =>
      row.statut === 2
        ? row.horairecode_id
        : [row.start_time, row.end_time].map((time) => time?.slice(11, 16) ?? '').join('-'),
    );
const summary = async (...personneIds: string[]) => {
  const answer = await direction.post<{ list: SemaineEnfant[] }>(
    '/api/presence/summary_presence_histo_enfant',
    { paramDateDebut: debut, paramDateFin: fin, personneIds, mfId: '', installationId: 100 },
  );
  return answer.list;
};
const correct = (action: string, enfantIds: string[], days: number[]) =>
  direction.post<{ refus: Refus[] }>('/api/presence/batchUpdate', {
    action,
    enfantIds,
    days,
    startDate: debut,
    endDate: fin,
  });

test('a week shows what differs from the agreement', async () => {
  const id = enfant();
  punch(id, 0, '07:00', '17:30');
  punch(id, 1, '08:00', '18:05');
  punch(id, 4, '08:00', '16:00');
  cpe.save('presence_histo', {
    personne_id: id,
    installation_id: 100,
    start_time: day(2, lundi),
    statut: 2,
    horairecode_id: codeJour.maladie,
  });
  const [semaine] = await summary(id);
  const { plus10h, apresFermeture, absence, nonPrevu } = errorCode;
  assert.deepEqual(
    semaine!.ententes.map(({ code, code_histo, errors }) => [code, code_histo, errors]),
    [
      ['P', 'P', [plus10h]],
      ['P', 'P', [plus10h, apresFermeture]],
      ['P', 'M', [absence]],
      ['P', '', []],
      ['', 'P', [nonPrevu]],
      ['', '', []],
      ['', '', []],
    ],
  );
  assert.deepEqual([semaine!.total10h, semaine!.totalApresFermeture, semaine!.totalNotPlanned], [2, 1, 1]);
  assert.ok((await summary()).some(({ personneId }) => personneId === id));
});

test('corrections of many children hold against punches that come later; whoever is being exported stays', async () => {
  const ids = [enfant(), enfant(), enfant()];
  for (const id of ids) punch(id, 0, '08:00', '16:00');
  const [, , leaving] = ids;
  const [record] = cpe.all('presence_histo', { personne_id: leaving });
  cpe.save('presence_histo', { id: record!.id, imported: 1 });

  const { refus } = await correct('maladie', ids, [1, 2, 5]);
  assert.deepEqual(
    refus.map(({ personneId }) => personneId),
    [leaving],
  );
  assert.deepEqual(recorded(leaving!), ['08:00-16:00']);
  // Nobody expected her on Friday.
  assert.deepEqual(recorded(ids[0]!), [codeJour.maladie, codeJour.maladie]);
  punch(ids[0]!, 0, '09:00', '15:00');
  assert.deepEqual(recorded(ids[0]!), [codeJour.maladie, codeJour.maladie]);
});

test('a week goes back to the agreement, and missing departures are filled in', async () => {
  const id = enfant();
  punch(id, 0, '08:00');
  punch(id, 4, '08:00', '16:00');
  await correct('depart', [id], [1]);
  assert.deepEqual(recorded(id), ['08:00-16:30', '08:00-16:00']);
  await correct('absence', [id], [2]);
  await correct('reset', [id], [1, 2, 5]);
  assert.deepEqual(recorded(id), ['08:00-16:30', '08:00-16:30']);
  const period = { paramDateDebut: debut.slice(0, 10), paramDateFin: fin.slice(0, 10) };
  const query = new URLSearchParams({ ...period, personneId: id, installationId: '0' });
  await direction.get(`/api/presence/create_presence_moyenne?${query}`);
  assert.equal(recorded(id).length, 4);
});

test('a child whom two people have recorded was there once, until the last of the departures', async () => {
  const id = enfant();
  for (const [arrivee, depart] of [
    ['07:30', '16:30'],
    ['09:00', '15:00'],
  ] as const) {
    const times = { start_time: at(lundi, arrivee), end_time: at(lundi, depart) };
    cpe.save('presence_histo', { personne_id: id, installation_id: 100, statut: 0, ...times });
  }
  const [semaine] = await summary(id);
  assert.deepEqual([semaine!.ententes[0]!.heures, semaine!.total10h], ['07:30 - 16:30', 0]);
});

test('a forgotten departure takes the usual hour, also of a child who goes home at noon', async () => {
  const id = enfant();
  punch(id, 0, '08:00', '12:00');
  punch(id, 0, '13:00', '17:00');
  punch(id, 1, '08:00');
  await correct('depart', [id], [2]);
  assert.equal(recorded(id).at(-1), '08:00-17:00');
  // Whoever came later than that has left at closing time, or at the end of the day.
  punch(id, 2, '17:15');
  punch(id, 3, '18:30');
  await correct('depart', [id], [3, 4]);
  assert.deepEqual(recorded(id).slice(-2), ['17:15-18:00', '18:30-23:59']);
});

test('nobody was there on a holiday, whatever the agreement says', async () => {
  const id = enfant();
  const { id: ferie } = cpe.save('ferie', { description: 'Congé', date_ferie: day(1, lundi) });
  const period = { paramDateDebut: debut.slice(0, 10), paramDateFin: fin.slice(0, 10) };
  const query = new URLSearchParams({ ...period, personneId: id, installationId: '0' });
  await direction.get(`/api/presence/create_presence_moyenne?${query}`);
  const week = ['08:00-16:30', codeJour.ferie, '08:00-16:30', '08:00-16:30'];
  const [semaine] = await summary(id);
  assert.deepEqual(
    semaine!.ententes.map(({ code }) => code),
    ['P', 'F', 'P', 'P', '', '', ''],
  );
  assert.deepEqual(recorded(id), week);
  await correct('absence', [id], [1, 2]);
  await correct('reset', [id], [1, 2, 3, 4, 5]);
  assert.deepEqual(recorded(id), week);
  cpe.remove('ferie', { id: ferie });
});

test('a record corrected by hand keeps its hours, its absence and its deletion', () => {
  const user = { personneId: 'direction' } as never;
  const corrections = [
    ['hours', { end_time: at(lundi, '15:00') }, ['08:00-15:00']],
    ['absence', { statut: 2, horairecode_id: codeJour.absence }, [codeJour.absence]],
    ['deletion', null, []],
  ] as const;
  for (const [name, values, expected] of corrections) {
    const id = enfant();
    punch(id, 0, '08:00', '16:00');
    const [record] = cpe.all('presence_histo', { personne_id: id });
    cpe.atomic(() => {
      if (values) cpe.save('presence_histo', { id: record!.id, ...values });
      else cpe.remove('presence_histo', { id: record!.id });
    }, user);
    punch(id, 0, '16:30', '17:00');
    assert.deepEqual(recorded(id), expected, name);
  }
});

test('educators neither see nor correct the weeks of the office', async () => {
  const educatrice = await signIn('educatrice');
  const body = { action: 'absence', enfantIds: [enfant()], startDate: debut, endDate: fin, days: [1] };
  await assert.rejects(educatrice.post('/api/presence/batchUpdate', body));
});
