import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';

interface Enfant {
  id: number;
  nom: string;
}
const { cpe } = backend.databases;
const direction = await signIn('direction');
const waiting = () => direction.get<Enfant[]>('/api/synchro/place05/getChildren');
const sync = () => direction.get<{ message: string }>('/api/synchro/place05/sync');
const installationId = cpe.all('installation')[0]!.id!;

test('a waiting child gets a file with parents and an empty agreement, once', async () => {
  const adele = (await waiting()).find(({ nom }) => nom === 'Arsenault')!;
  // Her father's address is that of his new partner too.
  const famille = { personne_type_id: 1, usager: 'remi.huard@exemple.example' };
  cpe.save('personne', { ...famille, prenom: 'Lise', nom: 'Roy' });
  const body = { selection: [adele.id], installationId };
  const add = () => direction.post<{ ids: string[] }>('/api/synchro/place05/importChildren', body);
  const { ids } = await add();
  assert.deepEqual((await add()).ids, ids);
  const [id] = ids;
  assert.ok(
    cpe.one('personne', { id, prenom: 'Adèle', sexe: 'F', statut: 208, installation_id: installationId }),
  );
  assert.ok(cpe.one('enfant', { personne_id: id })!.icsge_nirec);
  const liens = cpe.all('personne_lien', { personne_id: id });
  assert.deepEqual(
    liens.map(({ type }) => type),
    [-106, -107],
  );
  assert.equal(cpe.one('personne', { id: liens[1]!.personne_liee_id })!.prenom, 'Rémi');
  const contrat = cpe.one('contrat', { personne_id: id, date_debut: day() })!;
  assert.equal(contrat.parent_id, liens[0]!.personne_liee_id);
  assert.equal(cpe.one('contrat_detail', { contrat_id: contrat.id })!.lundi, null);

  await sync();
  assert.ok(!(await waiting()).some(({ nom }) => nom === 'Arsenault'));
});

test('what was deleted comes back with the next synchronisation, nine times a day', async () => {
  const before = await waiting();
  await direction.post('/api/synchro/place05/deleteChildren', { selection: before.map(({ id }) => id) });
  assert.deepEqual(await waiting(), []);
  await sync();
  assert.equal((await waiting()).length, before.length);
  for (let i = 0; i < 7; i++) assert.match((await sync()).message, /terminée/);
  assert.match((await sync()).message, /neuf/);
});

test('a password that the list refuses leaves the link, marked as not working', async () => {
  const activate = (password: string) =>
    direction.post<{ valid: boolean }>('/api/synchro/place05/activate', { login: 'ribambelle', password });
  assert.equal((await activate('faux')).valid, false);
  assert.equal(await direction.get('/api/synchro/place05/isActive'), true);
  assert.match((await sync()).message, /reconnaît pas/);
  assert.equal((await activate('demo')).valid, true);
  assert.deepEqual(await direction.get('/api/synchro/place05/isLoginWorking'), { valid: true, message: '' });
  const educatrice = await signIn('educatrice');
  await assert.rejects(educatrice.get('/api/synchro/place05/getChildren'), { status: 400 });
});
