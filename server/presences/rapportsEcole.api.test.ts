import assert from 'node:assert/strict';
import { test } from 'node:test';
import { presencesOf } from './presencesEcole.report.ts';
import { backend, signIn } from '../testing.ts';
import { day, monday } from '../time.ts';

test('a school downloads its attendance for the groups that it names', async () => {
  const ecole = await signIn('ecole');
  const groupes = backend.databases.ecole.all('milieu_familial').slice(0, 2);
  const ids = groupes.map(({ id }) => `mfId[]=${encodeURIComponent(id!)}`).join('&');
  for (const name of ['analysePresence', 'sommairePresence']) {
    const address = `/api/presence/${name}?date=${new Date().toISOString()}`;
    const { name: fileName, content } = await ecole.file(`${address}&${ids}`);
    assert.match(fileName, /\.pdf$/);
    assert.match(content.toString('latin1'), /^%PDF/);
    await assert.rejects(ecole.get(address));
  }
});

test('a week of the past stands as it was, whatever class the children are in now, and nobody was expected on a holiday', () => {
  const db = backend.databases.ecole;
  const lundi = monday(day(-700));
  const [before, after] = ['A', 'B'].map((nom) => db.save('milieu_familial', { nom, statut: 208 }).id!);
  const service_id = db.all('service')[0]!.id;
  const { id: personne_id } = db.save('personne', { nom: 'Élève', personne_type_id: -1, mf_id: after });
  const { id: contrat_id } = db.save('contrat', {
    personne_id,
    mf_id: before,
    date_debut: lundi,
    periodicite: 1,
  });
  db.save('contrat_detail', { contrat_id, semaine: 1, service_id, lundi: 1, mardi: 1 });
  db.save('ferie', { date_ferie: lundi });
  const [own, other] = presencesOf(db, lundi, day(4, lundi), [before!, after!]);
  assert.deepEqual([own!.enfants.length, other!.enfants.length], [1, 0]);
  assert.deepEqual(
    own!.prevues.filter(({ code }) => code).map(({ date }) => date),
    [day(1, lundi)],
  );
});

test('a child without a group, or whose class is closed since, is in the reports all the same', () => {
  const db = backend.databases.ecole;
  const date = day(-650);
  const personne_id = db.save('personne', { nom: 'Sans', personne_type_id: -1 }).id!;
  const start_time = date.replace('00:00', '07:30');
  const service_id = db.all('service')[0]!.id;
  db.save('presence_histo', { personne_id, start_time, statut: 0, service_id });
  const { id: mf_id } = db.save('milieu_familial', { nom: 'Finissants', statut: 220 });
  const finissant = db.save('personne', { nom: 'Grand', personne_type_id: -1 }).id;
  db.save('presence_histo', { personne_id: finissant, mf_id, start_time, statut: 0, service_id });
  const chosen = db.one('milieu_familial', { nom: 'Maternelle' })!.id!;
  const [closed, , rest] = presencesOf(db, date, date, [chosen]);
  assert.deepEqual([closed!.nom, closed!.enfants.length], ['Finissants', 1]);
  assert.equal(rest!.nom, 'Sans groupe');
  assert.deepEqual(
    rest!.enfants.map(({ id }) => id),
    [personne_id],
  );
});
