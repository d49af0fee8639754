import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { logoOf, photoOf } from '../files/pictures.ts';

const { cpe } = backend.databases;

test('two colleagues have each added a photo of one child: the newest is shown everywhere, whichever came in last', async () => {
  const direction = await signIn('direction');
  const { id: personne_id } = cpe.save('personne', { id: 'deux-photos', personne_type_id: -1, statut: 208 });
  for (const [categorie_id, owner] of [
    [1, personne_id],
    [-300, '-1'],
  ] as const)
    for (const [file, date] of [
      ['bmV3', '2030-03-05T10:00:00'],
      ['b2xk', '2030-03-05T09:59:00'],
    ] as const)
      cpe.save('documents', { personne_id: owner, categorie_id, file, date });
  const [shown] = await direction.get<{ photo: string }[]>(
    `/api/Document/getPhotos?personneIds=${personne_id}`,
  );
  assert.deepEqual([shown!.photo, photoOf(cpe, personne_id), logoOf(cpe)], ['bmV3', 'bmV3', 'bmV3']);
});
