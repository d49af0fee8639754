import assert from 'node:assert/strict';
import test from 'node:test';
import { backend } from '../testing.ts';
import { day, now } from '../time.ts';
import { statistics } from './statistics.ts';

interface Presents {
  installation_id: number;
  values: { category: string; value: number }[];
}

test('an arrival moves a child from the awaited to the present ones of its installation', async () => {
  const db = backend.databases.cpe;
  const lea = db.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const figures = () => {
    const rows = statistics(db)['dashboard_enfants_presents'] as Presents[];
    const { values } = rows.find((row) => row.installation_id === lea.installation_id)!;
    return Object.fromEntries(values.map(({ category, value }) => [category.split(' : ')[0], value]));
  };
  const before = figures();
  const { id: personne_id, installation_id } = lea;
  db.save('presence_debuts', { personne_id, installation_id, date: day(), debut: now() });
  assert.deepEqual(
    [figures()['Présents'], figures()['Attendus'] ?? 0],
    [(before['Présents'] ?? 0) + 1, before['Attendus']! - 1],
  );
});
