import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

const direction = await signIn('direction');
const ids = async (path: string, key: string) =>
  (await direction.get<Record<string, number>[]>(`/api/parametres/${path}`)).map((row) => row[key]);

test('an alert that is removed is offered again, and comes back with its usual texts', async () => {
  const templates = () =>
    direction.get<Record<string, unknown>>('/api/parametres/alerte_templates?rappelId=2');
  const usual = await templates();
  assert.deepEqual([usual['template_visible'], usual['template2_visible']], [false, true]);
  await direction.post('/api/parametres/updateTemplates', { ...usual, template2: 'Autre', changed: true });
  assert.equal((await templates())['template2'], 'Autre');
  await direction.get('/api/parametres/deactivatealert?rappelId=2');
  assert.ok((await ids('alertes_avail', 'id')).includes(2));
  await direction.get('/api/parametres/alertes_def?id=2');
  assert.ok((await ids('alertes', 'rappel_id')).includes(2));
  assert.deepEqual(await templates(), usual);
});

test('only administrators change alerts', async () => {
  const educatrice = await signIn('educatrice');
  await assert.rejects(educatrice.get('/api/parametres/deactivatealert?rappelId=1'), { status: 400 });
});

test('places are not offered by SMS while another product confirms absences, whoever switches it on', async () => {
  const confirm = (ConfirmationAbsence: boolean) =>
    direction.post('/api/Parametres/updatenorvise', { ConfirmationAbsence });
  await confirm(true);
  await assert.rejects(direction.get('/api/parametres/ActivateRappelBc?rappelId=10'), { status: 400 });
  const setting = { rappel_id: 10, statut: 3, sujet: 'Place disponible' };
  await assert.rejects(direction.save(['rappel_bc', 'Added', setting]), { Message: /par SMS seulement/ });
  await confirm(false);
  await direction.get('/api/parametres/alertes_def');
  assert.ok(!(await ids('alertes', 'rappel_id')).includes(10));
  await direction.get('/api/parametres/ActivateRappelBc?rappelId=10');
  await assert.rejects(confirm(true), { status: 400 });
});

test('an alert that is switched off goes to nobody, and has its own texts when it is on again', async () => {
  const { cpe } = backend.databases;
  const setting = () => cpe.one('rappel_bc', { rappel_id: 5 })!;
  const turn = (name: string) => direction.get(`/api/Parametres/${name}?rappelId=5`);
  const isOn = async () =>
    (
      await direction.get<{ RappelId: number; Actif: boolean }[]>('/api/Parametres/GetListParamRappelBc')
    ).find(({ RappelId }) => RappelId === 5)!.Actif;
  cpe.save('rappel_bc', { ...setting(), template: 'Notre texte' });
  const before = setting();
  await turn('DeactivateRappelBc');
  assert.deepEqual([await isOn(), setting().statut], [false, 0]);
  await turn('ActivateRappelBc');
  assert.deepEqual([await isOn(), setting()], [true, before]);
});
