import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { test } from 'node:test';
import { droit, typePersonne } from '#domain/entities/codes';
import { backend, hire, signIn } from '../testing.ts';

test('what others name can not be deleted', async () => {
  const { cpe } = backend.databases;
  const direction = await signIn('direction');
  const canDelete = (table: string, id: unknown) =>
    direction.get<boolean>(`/api/table/candelete?tableName=${table}&id=${String(id)}`);
  const { mf_id, installation_id } = cpe.all('personne', { personne_type_id: -1, statut: 208 })[0]!;
  const { allergie_id } = cpe.all('allergie_personne')[0]!;
  assert.equal(await canDelete('milieu_familial', mf_id), false);
  assert.equal(await canDelete('installation', installation_id), false);
  assert.equal(await canDelete('allergie', allergie_id), false);
  assert.equal(
    await canDelete('groupe_age', cpe.all('enfant').find((one) => one.groupe_age)!.groupe_age),
    false,
  );
  const past = cpe.save('milieu_familial', { id: randomUUID(), nom: 'Les Anciens' });
  assert.equal(await canDelete('milieu_familial', past.id), true);
  cpe.save('presence_lieu', { mf_id: past.id });
  assert.equal(await canDelete('milieu_familial', past.id), false);
  assert.equal(await canDelete('allergie', cpe.save('allergie', { description: 'Moutarde' }).id), true);
  await assert.rejects(canDelete('sqlite_schema', 1));

  // The question was asked before a colleague chose it.
  const { horairecode_id, fonction_id } = cpe.all('presence_ft').find((one) => one.fonction_id)!;
  for (const [type, id] of [
    ['installation', installation_id],
    ['horairecode', horairecode_id],
    ['fonction', fonction_id],
  ] as const)
    await assert.rejects(direction.save([type, 'Deleted', { id }]), { status: 403 }, type);
});

test('who adds an installation can work with it at once, and can take it away again', async () => {
  const direction = await signIn('direction');
  const offered = async (who = direction) =>
    (await who.get<{ name: string }[]>('/api/Account/Installations')).map(({ name }) => name);
  await direction.save(['installation', 'Added', { id: -1, nom: 'Pavillon neuf', statut: 208, type: 0 }]);
  assert.ok((await offered()).includes('Pavillon neuf'));
  // A colleague too, though her alerts are those of another installation.
  const { visitor: colleague } = await hire([droit.bureau], { personne_type_id: typePersonne.utilisateur });
  assert.ok((await offered(colleague)).includes('Pavillon neuf'));

  const { id } = backend.databases.cpe.one('installation', { nom: 'Pavillon neuf' })!;
  // Each screen asks what can be taken along, which makes a line for each installation.
  await direction.get('/breeze/Breeze/updateOfflineParam');
  assert.equal(await direction.get(`/api/table/candelete?tableName=installation&id=${id}`), true);
  await direction.save(['installation', 'Deleted', { id }]);
  for (const type of ['educatrice_installation', 'offline_param_installation'] as const)
    assert.deepEqual(backend.databases.cpe.all(type, { installation_id: id }), []);
});
