import assert from 'node:assert/strict';
import { test } from 'node:test';
import { etat, typePersonne } from '#domain/entities/codes';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';

test('whose last day is over has no certificate to renew, also while her file is still open', async () => {
  const direction = await signIn('direction');
  const [here, gone] = [day(), day(-1)].map(
    (date_depart) =>
      backend.databases.cpe.save('personne', {
        personne_type_id: typePersonne.employe,
        statut: etat.actif,
        date_depart,
      }).id,
  );
  const rows = await direction.post<{ personneId: string }[]>('/api/secourismes/getSecourismes', {
    installationId: -1,
  });
  const shown = rows.map(({ personneId }) => personneId);
  assert.deepEqual([shown.includes(here!), shown.includes(gone!)], [true, false]);
});
