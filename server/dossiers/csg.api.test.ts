import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { backend, signIn } from '../testing.ts';

test('children who wait for their transfer leave that status, with or without success', async () => {
  const { cpe } = backend.databases;
  const direction = await signIn('direction');
  const inProgress = () => direction.get('/api/csg/inprogress');
  assert.equal(await inProgress(), 0);
  const [one, two] = cpe.all('enfant');
  cpe.save('enfant', { personne_id: one!.personne_id, csg_statut: 1, icsge_nirec: '123456' });
  cpe.save('enfant', { personne_id: two!.personne_id, csg_statut: 1, icsge_nirec: null });
  assert.equal(await inProgress(), 1);
  mock.timers.enable({ apis: ['Date'], now: Date.now() + 10_000 });
  assert.equal(await inProgress(), 0);
  mock.timers.reset();
  const statut = (row: typeof one) => cpe.one('enfant', { personne_id: row!.personne_id })!.csg_statut;
  assert.deepEqual([statut(one), statut(two)], [2, 3]);
  assert.ok(cpe.one('csg_log_parentenfant_add', { personne_id: two!.personne_id, code_retour: 1 }));
});
