import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { TypeName } from '../domain/entities/index.ts';
import { createBackend } from './backend.ts';
import { types } from './entity-service/model.ts';
import { quote } from './sql.ts';

const [first, second] = await Promise.all([createBackend(), createBackend()]);
after(() => Promise.all([first.close(), second.close()]));

for (const [client, db] of Object.entries(first.databases)) {
  test(`demonstration of ${client}: every row that another one names is there`, () => {
    const lost: string[] = [];
    for (const type of types.values()) {
      for (const { name, to, owned, from, target } of type.relations.values()) {
        if (!owned) continue;
        const missing = db.raw
          .prepare(
            `SELECT count(*) n FROM ${quote(type.name)} t WHERE ${quote(from)} IS NOT NULL AND NOT EXISTS
               (SELECT 1 FROM ${quote(to.name)} o WHERE o.${quote(target)} = t.${quote(from)})`,
          )
          .get()!['n'];
        if (missing) lost.push(`${type.name}.${name}: ${String(missing)}`);
      }
    }
    assert.deepEqual(lost, []);
  });
}

test('the demonstration is the same for the same day', () => {
  const stable: TypeName[] = [
    'personne',
    'personne_lien',
    'contrat_detail',
    'documents',
    'horaire',
    'role_personne',
  ];
  for (const type of stable) {
    assert.deepEqual(second.databases.cpe.all(type), first.databases.cpe.all(type), type);
  }
});

test('somebody has arrived, somebody is awaited, and nobody has come from the future', () => {
  const { cpe } = first.databases;
  const now = new Date();
  for (const { debut } of cpe.all('presence_debuts')) assert.ok(new Date(debut!) <= now, debut!);
  const open = cpe.all('presence_histo', { statut: 0, end_time: null });
  const children = cpe.all('personne', { personne_type_id: -1 });
  assert.ok(open.length > 0 && open.length < children.length);
  const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  assert.ok(!open.some(({ personne_id }) => personne_id === lea.id));
});
