import assert from 'node:assert/strict';
import test from 'node:test';
import { backend, signIn } from '../testing.ts';
import { presenter } from '../portes/portes.ts';
import { at, day, monday } from '../time.ts';
import { accueilHub } from './accueil.ts';

const { cpe } = backend.databases;
const { methods } = accueilHub(backend, backend.outbox);

/** What the page of somebody at the centre is told. */
async function told(method: string, argument: unknown): Promise<unknown[][]> {
  const events: unknown[][] = [];
  const user = { client: 'cpe' } as Parameters<(typeof methods)[string]['run']>[0]['user'];
  const call = (...event: unknown[]) => void events.push(event);
  await methods[method]!.run({ user, call, listen() {} }, 'une autre clé', argument);
  return events;
}

test('a door lets in whom its controller was told of, and says when it was not told', async () => {
  const { id: modele, tableau_id } = cpe.one('horaire_installation', { defaut_employe: true })!;
  const { id: puce_id } = cpe.save('puce', { code: '778001', type_puce: 2 });
  cpe.save('personne', { nom: 'Arrivée', personne_type_id: 2, statut: 208, puce_id });
  cpe.save('horaire_installation_puce', { horaire_installation_id: modele, puce_id });
  const opens = (hour: string) => presenter(cpe, tableau_id!, '778001', at(monday(day(7)), hour));

  assert.equal(opens('09:00'), false);
  const done = [['sync_door_started'], ['sync_door_completed', undefined]];
  assert.deepEqual(await told('syncDoor', tableau_id), done);
  assert.deepEqual([opens('09:00'), opens('23:00')], [true, false]);

  cpe.save('tableau_panne', { tableau_id, start_time: day() });
  cpe.remove('horaire_installation_puce', { puce_id });
  const [, [, error] = []] = await told('syncDoor', tableau_id);
  assert.match(String(error), /ne répond pas/);
  assert.equal(opens('09:00'), true);
  assert.match(String((await told('syncDoor', -5))[1]![1]), /n'existe plus/);
});

test('files come from the accounting software once it is linked, each once', async () => {
  const direction = await signIn('direction');
  const isSynchro = () => direction.get('/api/synchro/isSynchro');
  const employes = () => cpe.all('personne', { personne_type_id: 2 }).length;
  const before = employes();
  assert.equal(await isSynchro(), false);
  assert.match(String((await told('sync', true))[1]![1]), /rien n'a été importé/);

  await direction.post('/demo/comptable', { relie: '1' });
  assert.equal(await isSynchro(), true);
  for (let twice = 0; twice < 2; twice++)
    assert.deepEqual(await told('sync', true), [['sync_started'], ['sync_completed', undefined]]);
  assert.equal(employes(), before + 2);
  await direction.post('/demo/comptable', { relie: '0' });
  assert.equal(await isSynchro(), false);
});
