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
