import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from './app.ts';

const { cpe } = backend.databases;

test('two people write in one file: the second sees the words of the first, and says what stays', async () => {
  const { id, ville: before } = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  const direction = await signIn('direction');
  await direction.goTo(`/enfant/${id}`);
  await direction.fill('Adresse', '12, rue Neuve');
  await direction.fill('Ville', 'Lévis');
  await direction.tap('Notes');
  await direction.work.locator('[contenteditable=true]').pressSequentially('Dort avec son doudou.');
  cpe.save('personne', { id, adresse: '45, avenue des Pins' });
  cpe.save('enfant', { personne_id: id, note: '<div>Allergie aux noix confirmée</div>' });
  await direction.tap('Enregistrer');
  await direction.sees('Modifié entre-temps');
  await direction.sees('45, avenue des Pins');
  // Nothing is saved as long as she hasn't chosen.
  assert.equal(cpe.one('personne', { id })!.ville, before);
  await direction.work.getByRole('radio', { name: /12, rue Neuve/ }).click();
  await direction.work.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  await direction.sees('Enregistrement effectué');
  const { adresse, ville } = cpe.one('personne', { id })!;
  assert.deepEqual([adresse, ville], ['12, rue Neuve', 'Lévis']);
  assert.match(cpe.one('enfant', { personne_id: id })!.note!, /noix confirmée.*doudou/);
  await direction.sees('Allergie aux noix confirmée');
});
