import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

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
});
