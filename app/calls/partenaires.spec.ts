import { TestBed } from '@angular/core/testing';
import { Hophop } from '../services/hophop.ts';
import { PerfoStrategique } from '../services/perfoStrategique.ts';
import { Place05Service } from '../services/place05Service.ts';
import { SynchroDataInterne } from '../services/synchroDataInterne.ts';
import { startBackend } from './backend.ts';

const { cpe, outbox, signIn } = await startBackend();

test('the waiting list is copied; a child who is taken off it stays off; its account is unlinked and linked', async () => {
  await signIn('direction');
  const place05 = TestBed.inject(Place05Service);
  await place05.sync();
  const [first, ...others] = (await place05.getChildren()) || [];
  expect(await place05.deleteChildren([first!.id])).toMatchObject({ valid: true });
  expect(await place05.getChildren()).toEqual(others);
  expect([await place05.deactivate(), await place05.isActive()]).toEqual([true, false]);
  expect(await place05.activate('direction@demo.example', 'demo')).toMatchObject({ valid: true });
  expect(await place05.isActive()).toBe(true);
});

test('the analysis of the centre is linked and unlinked', async () => {
  await signIn('direction');
  const perfo = TestBed.inject(PerfoStrategique);
  expect([await perfo.activate(), await perfo.isActive()]).toEqual([true, true]);
  expect([await perfo.deactivate(), await perfo.isActive()]).toEqual([true, false]);
});

test('everything is sent again to the communication notebook, and each sending says what it held and what failed', async () => {
  await signIn('direction');
  const exports = TestBed.inject(SynchroDataInterne);
  const before = outbox.all('partner').length;
  expect(await exports.force('norvise', 'children')).toBe(true);
  expect(outbox.all('partner').length).toBeGreaterThan(before);
  const { id } = ((await exports.destinations()) || [])[0]!;
  const envois = (await exports.list(id)) || [];
  expect(await exports.data(envois.find(({ data }) => data)!.id)).toMatch(/^{"id"/);
  expect(await exports.status(envois.find(({ error }) => error)!.id, id)).toMatch(/\.$/);
});

test('an installation opens its account with the pick-up app, and a child uses it', async () => {
  await signIn('direction');
  const hophop = TestBed.inject(Hophop);
  const { id: enfant, installation_id } = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const installation = installation_id!;
  const isLinked = async () =>
    (await hophop.activeInstallations()).find(({ id }) => id === installation)!.active;
  expect(await hophop.createAccount(installation, 'erables', 'Les Érables')).toMatchObject({ created: true });
  expect([await hophop.deactivateGlobal(installation), await isLinked()]).toEqual([true, false]);
  const linked = await hophop.activateGlobal(installation, 'erables@hophop.example', 'demo');
  expect([linked.active, await isLinked()]).toEqual([true, true]);
  expect([await hophop.activate(enfant!), await hophop.childActive(enfant!)]).toEqual([true, true]);
  expect(await hophop.synchro()).toBe(true);
  const letters = outbox.all('email').length;
  expect(await hophop.inviteAll(installation)).toBe(true);
  expect(outbox.all('email').length).toBeGreaterThan(letters);
  expect([await hophop.deactivate(enfant!), await hophop.childActive(enfant!)]).toEqual([true, false]);
});
