import assert from 'node:assert/strict';
import test from 'node:test';
import { backend, signIn } from './testing.ts';
import { deliver } from './transferts.ts';

test('presences leave once, and only those of the period and the children that were asked for', async () => {
  const db = backend.databases.cpe;
  const [lea, other] = db.all('enfant').map(({ personne_id }) => personne_id!);
  const add = (personne_id: string, day: string) =>
    db.save('presence_histo', { personne_id, start_time: `${day}T08:00:00`, statut: 0, imported: 0 }).id;
  const [first, later, others] = [
    add(lea!, '2031-03-03'),
    add(lea!, '2031-03-10'),
    add(other!, '2031-03-03'),
  ];
  const states = () => [first, later, others].map((id) => db.one('presence_histo', { id })!.imported);
  const direction = await signIn('direction');
  const ask = () =>
    direction.post('/api/presence/2/transfert_all', {
      startDate: '2031-03-03',
      endDate: '2031-03-07',
      installationIds: [],
      selection: [lea],
    });
  const waiting = () => direction.get('/api/presence/inprogress');

  await ask();
  assert.deepEqual([states(), await waiting()], [[1, 0, 0], 1]);
  await direction.post('/api/presence/cancel_all_transfert', {});
  assert.deepEqual([states(), await waiting()], [[0, 0, 0], 0]);
  await ask();
  deliver(db, backend.outbox, 'clé', 'presence_histo');
  await ask();
  assert.deepEqual([states(), await waiting()], [[2, 0, 0], 0]);
});
