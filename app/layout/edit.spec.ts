import { Component, type Signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { Entity as Cached } from 'breeze-client';
import { Common } from '../common/common.ts';
import { ConfirmDialog } from '../common/confirmDialog.ts';
import { events } from '../common/events.ts';
import { Navigation } from '../common/navigation.ts';
import type { Datacontext } from '../services/datacontext.ts';
import { TestServer, startApplication } from '../services/testing.ts';
import { Edited, type EditOptions, edit } from './edit.ts';

let server: TestServer;
let datacontext: Datacontext;
let common: Common;

beforeEach(async () => {
  location.hash = '#!/enfants';
  server = new TestServer();
  server.rows['personne'] = [{ id: 'a', nom: 'Roy', prenom: 'Léa', date_naissance: '2022-03-04T00:00:00' }];
  server.rows['allergie_personne'] = [1, 2, 3].map((id) => ({ id, personne_id: 'a', allergie_id: id }));
  server.settings = { saveChanges: { timeout: 200, timeBeforeRetry: 10, nbTryBeforeMessage: 99 } };
  datacontext = await startApplication();
  common = TestBed.inject(Common);
  vi.spyOn(common, 'showUibModal').mockResolvedValue(undefined as never);
});
afterEach(() => vi.unstubAllGlobals());

const stateOf = (row: object) => (row as Cached).entityAspect.entityState.name;
const settle = () => new Promise((resolve) => setTimeout(resolve, 20));

async function open(options: Partial<EditOptions> = {}) {
  @Component({ template: '' })
  class Fiche {
    readonly activation = edit({ title: 'Fiche', prime: false, ...options });
  }
  const fixture = TestBed.createComponent(Fiche);
  await fixture.whenStable();
  return { fixture, ...fixture.componentInstance.activation };
}

test('the buttons act on what the screen changed: new, changed and deleted rows, and no others', async () => {
  const [lea] = await datacontext.personne.getAll();
  const allergies = await datacontext.allergie_personne.getAll();
  const elsewhere = datacontext.allergie.create({ description: 'Noix' });
  const { save, hasChanges } = await open();
  expect(hasChanges()).toBe(false);

  const arrivee = datacontext.presence_debuts.create({ personne_id: 'a' });
  server.refuse = () => Response.json({ Message: 'Attendez' }, { status: 503 });
  const tap = datacontext.save({ only: [arrivee], inBackground: true });
  expect(hasChanges()).toBe(false);

  const change = () => {
    lea!.nom = 'Cyr';
    for (const row of allergies) datacontext.allergie_personne.remove(row);
    return datacontext.allergie_personne.create({ personne_id: 'a', allergie_id: 9 });
  };
  change();
  expect(hasChanges()).toBe(true);
  common.broadcast(events.cancel);
  await settle();
  expect([lea!.nom, stateOf(allergies[2]!), stateOf(arrivee), stateOf(elsewhere)]).toEqual([
    'Roy',
    'Unchanged',
    'Added',
    'Added',
  ]);

  server.refuse = undefined;
  const ajout = change();
  expect(await save()).toBe(true);
  await tap;
  const bundle = server.bundles.at(-1)!.entities;
  expect(bundle.map(({ entityAspect }) => entityAspect.entityState)).toEqual([
    'Modified',
    'Deleted',
    'Deleted',
    'Deleted',
    'Added',
  ]);
  expect([stateOf(ajout), stateOf(elsewhere), hasChanges()]).toEqual(['Unchanged', 'Added', false]);
});

test('a refused save and a forced reload leave everything on the screen', async () => {
  const saved = vi.fn();
  const load = (forceRemote: boolean) => datacontext.personne.getAll({ forceRemote });
  const { save, reload, hasChanges } = await open({ load, saved });
  const lea = datacontext.personne.getLocalById('a')!;
  const told = vi.fn();
  vi.mocked(common.showUibModal).mockImplementation(async (_, refusals) => {
    told((refusals as unknown as Signal<unknown>)());
    return undefined as never;
  });
  lea.nom = null;
  expect(await save()).toBe(false);
  const refusal = expect.arrayContaining([expect.objectContaining({ propertyLabel: 'Nom' })]);
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith(refusal), 10_000);
  lea.nom = 'Cyr';
  const frere = Object.assign(datacontext.personne.create(), { nom: 'Cyr', prenom: 'Tom' });
  await reload(true);
  expect([lea.nom, stateOf(frere), saved.mock.calls.length, hasChanges()]).toEqual(['Cyr', 'Added', 0, true]);
});

test('a dialog over the file takes back its own changes, and leaves those of the file', async () => {
  const [lea] = await datacontext.personne.getAll();
  const { hasChanges } = await open();
  lea!.nom = 'Cyr';
  const ajout = datacontext.allergie_personne.create({ personne_id: 'a', allergie_id: 8 });
  @Component({ selector: 'app-dialogue', template: '' })
  class Dialogue {
    readonly edition = datacontext.edit();
  }
  const dialog = TestBed.createComponent(Dialogue).componentInstance.edition;
  lea!.nom = 'Dubé';
  lea!.prenom = 'Zoé';
  datacontext.allergie_personne.remove(ajout);
  dialog.cancel();
  expect([lea!.nom, lea!.prenom, stateOf(ajout), hasChanges()]).toEqual(['Cyr', 'Léa', 'Added', true]);
});

test.each([
  ['stays', 'cancel', '/enfant/a', 'Cyr', 0],
  ['leaves without them', 'other', '/enfants', 'Roy', 0],
  ['saves and leaves', 'ok', '/enfants', 'Cyr', 1],
  ['stays where the save is refused', 'ok', '/enfant/a', null, 0],
] as const)('leaving with changes asks; the user %s', async (_, answer, path, nom, bundles) => {
  const [lea] = await datacontext.personne.getAll();
  const navigation = TestBed.inject(Navigation);
  navigation.go('/enfant/a');
  const { fixture } = await open();
  const show = vi.spyOn(TestBed.inject(ConfirmDialog), 'show').mockResolvedValue(answer);
  lea!.nom = nom && 'Cyr';
  TestBed.tick();
  history.back();
  await vi.waitFor(() => expect(show).toHaveBeenCalledOnce());
  await vi.waitFor(() => expect(navigation.current().path).toBe(path));
  await settle();
  expect([navigation.current().path, lea!.nom, server.bundles.length]).toEqual([path, nom, bundles]);
  fixture.destroy();
  expect(TestBed.inject(Edited).hasChanges()).toBeNull();
});

test.each(['save', 'cancel'] as const)(
  'a screen that closes itself after "%s" asks nothing',
  async (button) => {
    const [lea] = await datacontext.personne.getAll();
    const navigation = TestBed.inject(Navigation);
    navigation.go('/enfant/a');
    const close = () => navigation.go('/enfants');
    const screen = await open({ saved: close, cancelled: close });
    const show = vi.spyOn(TestBed.inject(ConfirmDialog), 'show').mockResolvedValue('cancel');
    lea!.nom = 'Cyr';
    TestBed.tick();
    await screen[button]();
    await vi.waitFor(() => expect(navigation.current().path).toBe('/enfants'));
    expect(show).not.toHaveBeenCalled();
  },
);

test.each([
  [null, '/enfants', 0],
  ['Roy', '/enfant/b', 1],
])('a new file asks about changes once somebody has written in it: %s', async (nom, path, questions) => {
  const navigation = TestBed.inject(Navigation);
  const show = vi.spyOn(TestBed.inject(ConfirmDialog), 'show').mockResolvedValue('cancel');
  navigation.go('/enfant/b');
  let enfant!: { nom: string | null };
  await open({ load: () => void (enfant = datacontext.personne.base.create({ id: 'b', nom: null })) });
  enfant.nom = nom;
  TestBed.tick();
  history.back();
  await vi.waitFor(() =>
    expect([navigation.current().path, show.mock.calls.length]).toEqual([path, questions]),
  );
});
