import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

test('a treatment takes archived children out of the lists of a group, and closes the gap', async () => {
  const { cpe } = backend.databases;
  const [first] = cpe.all('groupe_remplacement', { ordre: 1 });
  const rows = () => cpe.all('groupe_remplacement', { mf_id: first!.mf_id });
  const before = rows().length;
  cpe.save('personne', { id: first!.personne_id, statut: 220 });
  const direction = await signIn('direction');
  const commands = await direction.get<{ id: number; description: string }[]>('/api/batch/commands');
  const { id } = commands.find(({ description }) => description.includes('archivés'))!;
  await assert.rejects((await signIn('educatrice')).post('/api/batch/execute', { id }));
  assert.equal(rows().length, before);
  await direction.post('/api/batch/execute', { id });
  assert.deepEqual(
    rows().map(({ ordre }) => ordre),
    Array.from({ length: before - 1 }, (_, i) => i + 1),
  );
});
