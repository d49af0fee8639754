import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

test('who went through a door is told of whole days, the last one too', async () => {
  const db = backend.databases.cpe;
  const { id: tableau_id } = db.save('tableau', { type: 2, installation_id: 100, description: 'Entrée' });
  for (const date of ['2031-03-04T23:59:00', '2031-03-05T17:00:00', '2031-03-06T00:00:00'])
    db.save('acces_porte', { tableau_id, date, accepte: true });
  const days = { startDate: '2031-03-05', endDate: '2031-03-05' };
  const found = await (
    await signIn('direction')
  ).post<{ date: string }[]>('/api/doorAccess/getAccessHistory', {
    doorId: tableau_id,
    installationId: -1,
    ...days,
  });
  assert.deepEqual(
    found.map(({ date }) => date),
    ['2031-03-05 17:00'],
  );
});

test('whoever has changed badges in a week is found by both numbers, and once by her name', async () => {
  const db = backend.databases.cpe;
  const { id: tableau_id } = db.save('tableau', { type: 2, installation_id: 100, description: 'Cour' });
  const { id: personne_id } = db.save('personne', { id: 'deux-puces', nom: 'Aubut', prenom: 'Lise' });
  for (const code of ['990011', '990022']) {
    const puce_id = db.save('puce', { code, type_puce: 2 }).id!;
    db.save('acces_porte', { tableau_id, personne_id, puce_id, date: '2031-04-02T08:00:00', accepte: true });
  }
  const direction = await signIn('direction');
  const period = { doorId: tableau_id, installationId: -1, startDate: '2031-04-01', endDate: '2031-04-07' };
  for (const text of ['990011', '990022', 'aubut']) {
    const found = await direction.post<{ id: string }[]>('/api/doorAccess/advSearch', { text, ...period });
    assert.deepEqual(
      found.map(({ id }) => id),
      [personne_id],
      text,
    );
  }
});
