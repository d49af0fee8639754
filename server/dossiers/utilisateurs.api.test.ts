import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { day, now } from '../time.ts';

const { cpe } = backend.databases;

test('a new user stays out of the lists until her file is saved; only administrators make one', async () => {
  const [direction, educatrice] = [await signIn('direction'), await signIn('educatrice')];
  const { id, statut } = await direction.post<{ id: string; statut: number }>('/api/personne/createUser');
  assert.equal(statut, -100);
  const listed = async () => {
    const rows = await direction.get<{ id: string }[]>('/breeze/Breeze/personne_utilisateur?statut=208');
    return rows.some((row) => row.id === id);
  };
  assert.equal(await listed(), false);
  cpe.save('personne', { id, nom: 'Roy', prenom: 'Anne', usager: 'anne@essai.example', statut: 208 });
  assert.equal(await listed(), true);
  await assert.rejects(educatrice.post('/api/personne/createUser'), { status: 400 });
});

test('an employee who is left out of the communication notebook joins it for good', async () => {
  const direction = await signIn('direction');
  const { personne_id } = cpe.one('personne_option', { option_id: 72, value: 'true' })!;
  const isExcluded = () => direction.get<boolean>(`/api/account/exsyncnorvise?id=${personne_id}`);
  assert.equal(await isExcluded(), true);
  const sent = () =>
    backend.outbox.all('partner').filter(({ content }) => /travail@/.test(JSON.stringify(content)));
  cpe.save('personne', { id: personne_id, email_work: 'travail@essai.example' });
  assert.equal(sent().length, 0);
  await direction.get(`/api/account/delexsyncnorvise?id=${personne_id}`);
  assert.equal(await isExcluded(), false);
  assert.deepEqual(
    sent().map(({ recipient }) => recipient),
    ['Norvise'],
  );
});

test('an archived employee is still named by what she wrote; an archived child leaves the lists once she has left the house', async () => {
  const direction = await signIn('direction');
  const [employe, enfant] = [2, -1].map((personne_type_id) =>
    cpe.save('personne', { id: crypto.randomUUID(), nom: 'Essai', statut: 220, personne_type_id }),
  );
  const listed = async () => {
    const rows = await direction.get<{ id: string }[]>("/breeze/Breeze/personne?$filter=nom eq 'Essai'");
    return rows.map(({ id }) => id).sort();
  };
  assert.deepEqual(await listed(), [employe!.id]);
  const arrivee = { personne_id: enfant!.id, date: day(), debut: now() };
  const { id } = cpe.save('presence_debuts', arrivee);
  assert.deepEqual(await listed(), [employe!.id, enfant!.id].sort());
  cpe.remove('presence_debuts', { id });
  for (const [depart, isListed] of [
    [day(), true],
    [day(-1), false],
  ] as const) {
    cpe.save('personne', { id: enfant!.id, date_depart: depart });
    assert.equal((await listed()).includes(enfant!.id!), isListed, `last day ${depart}`);
  }
  for (const { id } of [employe!, enfant!]) cpe.remove('personne', { id });
});
