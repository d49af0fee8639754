import assert from 'node:assert/strict';
import test from 'node:test';
import { droit } from '../api.ts';
import { backend, hire, signIn } from '../testing.ts';
import { day } from '../time.ts';
import { deliver } from './transfertsComptables.ts';

test('presences leave once, and only those of the period and the children that were asked for', async () => {
  const db = backend.databases.cpe;
  const [lea, other] = db.all('enfant').map(({ personne_id }) => personne_id!);
  const add = (personne_id: string, day: string) =>
    db.save('presence_histo', { personne_id, start_time: `${day}T08:00:00`, statut: 0, imported: 0 }).id;
  const [first, later, others] = [
    add(lea!, '2021-03-01'),
    add(lea!, '2021-03-08'),
    add(other!, '2021-03-01'),
  ];
  const states = () => [first, later, others].map((id) => db.one('presence_histo', { id })!.imported);
  // The role that opens the screen is enough.
  const { visitor: bureau } = await hire([droit.bureau]);
  const ask = () =>
    bureau.post('/api/presence/2/transfert_all', {
      startDate: '2021-03-01',
      endDate: '2021-03-05',
      installationIds: [],
      selection: [lea],
    });
  const waiting = () => bureau.get('/api/presence/inprogress');

  await ask();
  assert.deepEqual([states(), await waiting()], [[1, 0, 0], 1]);
  await bureau.post('/api/presence/cancel_all_transfert', {});
  assert.deepEqual([states(), await waiting()], [[0, 0, 0], 0]);
  await ask();
  deliver(db, backend.outbox, 'clé', 'presence_histo');
  await ask();
  assert.deepEqual([states(), await waiting()], [[2, 0, 0], 0]);
});

test('the attendance of an installation leaves without today, and without its employees', async () => {
  const db = backend.databases.cpe;
  const { id: installation_id } = db.save('installation', { nom: 'Essai', statut: 208 });
  const { personne_id: enfant } = db.all('enfant')[0]!;
  const { personne_id: employe } = db.all('educatrice')[0]!;
  const add = (personne_id: string | null, start_time: string) =>
    db.save('presence_histo', { personne_id, installation_id, start_time, statut: 0, imported: 0 }).id;
  const rows = [add(enfant, day(-1)), add(enfant, day()), add(employe, day(-1))];
  const direction = await signIn('direction');
  await direction.post('/api/presence/2/transfert_all', {
    startDate: day(-7),
    endDate: day(6),
    installationIds: [installation_id],
    selection: [],
  });
  assert.deepEqual(
    rows.map((id) => db.one('presence_histo', { id })!.imported),
    [1, 0, 0],
  );
  await direction.post('/api/presence/cancel_all_transfert', {});
});

test('a day that changes or goes after its export leaves again, whatever the device knew that changed it', async () => {
  const db = backend.databases.cpe;
  const { personne_id } = db.all('enfant')[2]!;
  const direction = await signIn('direction');
  const add = (date: string) =>
    db.save('presence_histo', {
      personne_id,
      statut: 0,
      imported: 0,
      start_time: `${date}T08:00:00`,
      end_time: `${date}T16:00:00`,
    }).id;
  const [changed, deleted, kept] = ['2021-05-03', '2021-05-04', '2021-05-05'].map(add);
  const send = async () => {
    const days = { startDate: '2021-05-03', endDate: '2021-05-07' };
    await direction.post('/api/presence/2/transfert_all', {
      ...days,
      installationIds: [],
      selection: [personne_id],
    });
    const waiting = await direction.get('/api/presence/inprogress');
    deliver(db, backend.outbox, 'clé', 'presence_histo');
    const { rows, removed } = backend.outbox.all('partner').at(-1)!.content as Record<
      string,
      { id: number }[]
    >;
    return [waiting, rows!.map(({ id }) => id), removed!.map(({ id }) => id)];
  };
  assert.deepEqual(await send(), [3, [changed, deleted, kept], []]);
  db.save('presence_histo', { id: changed, end_time: '2021-05-03T17:00:00' });
  db.remove('presence_histo', { id: deleted });
  assert.deepEqual(await send(), [2, [changed], [deleted]]);
  assert.deepEqual(await send(), [0, [], []]);
  db.save('presence_histo', { id: kept, horairecode_id: db.all('horairecode')[0]!.id });
  assert.deepEqual(await send(), [1, [kept], []]);
});
