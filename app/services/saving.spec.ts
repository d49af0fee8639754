import { isSignal } from '@angular/core';
import type { Entity as Cached } from 'breeze-client';
import { TestBed } from '@angular/core/testing';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';
import type { Datacontext } from './datacontext.ts';
import type { ValidationErrorRow } from './saving.ts';
import { TestServer, startApplication } from './testing.ts';

let server: TestServer;
let datacontext: Datacontext;
/** What the dialog "Validations" showed last. */
let shown: readonly ValidationErrorRow[] | undefined;
/** Dialogs stay open until then. */
let closed: Promise<void> | undefined;

// The first test would wait for the file of the dialog, which takes seconds on a busy machine.
beforeAll(() => import('./modal/validations.ts'));
beforeEach(async () => {
  server = new TestServer();
  server.rows['personne'] = [{ id: 'a', nom: 'Roy', prenom: 'Léa', date_naissance: '2022-03-04T00:00:00' }];
  server.settings = { saveChanges: { timeout: 20, timeBeforeRetry: 1, nbTryBeforeMessage: 9 } };
  datacontext = await startApplication();
  shown = closed = undefined;
  vi.spyOn(TestBed.inject(Common), 'showUibModal').mockImplementation(async (_, params) => {
    const read = () => (isSignal(params) ? params() : params) as never;
    shown = read();
    await closed;
    shown = read();
    return undefined as never;
  });
});
afterEach(() => vi.unstubAllGlobals());

const stateOf = (row: object) => (row as Cached).entityAspect.entityState.name;
const rowsShown = async () => {
  await vi.waitFor(() => expect(shown).toBeDefined());
  return shown!.map(({ propertyLabel, errorMessage, value }) => [propertyLabel, errorMessage, value]);
};

test('nothing leaves while something is not valid, and the dialog says what', async () => {
  const personne = datacontext.personne.create();
  personne.prenom = 'Zoé';
  expect(await datacontext.save()).toBe(false);
  expect(await rowsShown()).toEqual([['Nom', 'Ce champ est obligatoire', null]]);
  expect(server.bundles).toEqual([]);
  personne.nom = 'Cyr';
  expect(await datacontext.save()).toBe(true);
  expect(server.bundles[0]!.entities).toMatchObject([{ id: personne.id, nom: 'Cyr', prenom: 'Zoé' }]);
  expect(stateOf(personne)).toBe('Unchanged');
});

test('some rows leave alone: others neither hold them up nor go with them', async () => {
  datacontext.personne.create();
  const arrivee = datacontext.presence_debuts.create({ personne_id: 'a' });
  expect(await datacontext.save({ only: [arrivee] })).toBe(true);
  expect(await datacontext.save({ only: [arrivee] })).toBe(true);
  expect(server.bundles.map(({ entities }) => entities.length)).toEqual([1]);
  expect(stateOf(arrivee)).toBe('Unchanged');
});

test('a row that leaves alone takes the new row along that it names', async () => {
  const horaire = datacontext.horaire.createInOrder({ personne_id: 'a' });
  const jour = datacontext.presence_histo.createInOrder({ personne_id: 'a', horaire_id: horaire.id });
  expect(await datacontext.save({ only: [jour] })).toBe(true);
  expect(server.bundles[0]!.entities).toHaveLength(2);
  expect(horaire.id).toBeGreaterThan(0);
});

/** What the server has after all bundles: one that comes again under its tag is not stored again. */
const stored = () => [...new Map(server.bundles.map((bundle) => [bundle.saveOptions.tag, bundle])).values()];

test.each([
  ['one after the other', false],
  ['at once', true],
])('ten saves of one page, %s, all arrive once, whatever gets lost on the way', async (_, atOnce) => {
  const losses = ['answer', undefined, 'request', undefined, 'answer', 'request', 'answer'] as const;
  let sent = 0;
  server.lose = () => losses[sent++ % losses.length];
  const names = Array.from({ length: 10 }, (_, i) => `Allergie ${i}`);
  const save = async (description: string) => {
    const allergie = datacontext.allergie.create({ description });
    expect(await datacontext.save({ only: [allergie] })).toBe(true);
    expect(allergie.id).toBeGreaterThan(0);
  };
  if (atOnce) await Promise.all(names.map(save));
  else for (const name of names) await save(name);
  expect(sent).toBeGreaterThan(15);
  expect(stored().map(({ entities }) => entities.map((row) => row['description']))).toEqual(
    names.map((name) => [name]),
  );
  expect(datacontext.manager.hasChanges()).toBe(false);
});

test('what leaves in the background is not taken back with the changes of a form', async () => {
  const [lea] = await datacontext.personne.getAll();
  const arrivee = datacontext.presence_debuts.create({ personne_id: 'a' });
  const saved = datacontext.save({ only: [arrivee], inBackground: true });
  lea!.nom = 'Cyr';
  datacontext.cancel();
  expect(await saved).toBe(true);
  expect([lea!.nom, server.bundles.length]).toEqual(['Roy', 1]);
});

test('an incomplete row can be deleted', async () => {
  server.rows['allergie'] = [{ id: 3, description: null }];
  const [allergie] = await datacontext.allergie.getAll();
  datacontext.allergie.remove(allergie!);
  expect(await datacontext.save()).toBe(true);
  expect(server.bundles[0]!.entities[0]!.entityAspect.entityState).toBe('Deleted');
});

test('what the server refuses is shown at its field and stays pending; the next save asks again', async () => {
  const [lea] = await datacontext.personne.getAll();
  lea!.date_naissance = new Date(2030, 0, 1);
  const error = {
    ErrorName: 'date',
    EntityTypeName: 'personne:#TolvanexAppWeb',
    KeyValues: ['a'],
    PropertyName: 'date_naissance',
    ErrorMessage: 'Cette date est à venir.',
  };
  server.refuse = () => Response.json({ Message: 'Refusé', EntityErrors: [error] }, { status: 403 });
  expect(await datacontext.save()).toBe(false);
  expect(await rowsShown()).toEqual([['Roy Léa', 'Cette date est à venir.', new Date(2030, 0, 1)]]);
  expect(stateOf(lea!)).toBe('Modified');
  server.refuse = undefined;
  expect(await datacontext.save()).toBe(true);
});

test('an arrival and the departure behind it are refused in one dialog; what is refused later opens another', async () => {
  const refuse = async (ErrorMessage: string) => {
    const arrivee = datacontext.presence_debuts.create({ personne_id: 'a' });
    const error = { ErrorName: 'x', EntityTypeName: 'presence_debuts:#TolvanexAppWeb', ErrorMessage };
    server.refuse = () =>
      Response.json(
        { Message: 'Refusé', EntityErrors: [{ ...error, KeyValues: [arrivee.id] }] },
        { status: 403 },
      );
    expect(await datacontext.save({ only: [arrivee] })).toBe(false);
  };
  const { showUibModal } = TestBed.inject(Common);
  const { promise, resolve } = Promise.withResolvers<void>();
  closed = promise;
  await refuse('Arrivée refusée');
  await refuse('Départ refusé');
  await vi.waitFor(() => expect(showUibModal).toHaveBeenCalledOnce());
  resolve();
  await vi.waitFor(async () =>
    expect((await rowsShown()).map(([, message]) => message)).toEqual(['Arrivée refusée', 'Départ refusé']),
  );
  shown = undefined;
  await refuse('Jour verrouillé');
  expect((await rowsShown()).map(([, message]) => message)).toEqual(['Jour verrouillé']);
});

test('a row that is corrected while its save is on the way keeps the correction, although the first is refused', async () => {
  const [lea] = await datacontext.personne.getAll();
  const noix = datacontext.allergie.create({ description: 'Noix' });
  const save = async (row: object) => {
    const isSaved = await datacontext.save({ only: [row] });
    if (!isSaved) datacontext.giveUp([row]);
    return isSaved;
  };
  const error = { EntityTypeName: 'personne:#TolvanexAppWeb', KeyValues: ['a'], ErrorMessage: 'Refusé' };
  const later: Promise<boolean>[] = [];
  server.refuse = () => {
    if (later.length) return undefined;
    lea!.prenom = 'Ève';
    later.push(save(noix), save(lea!));
    return Response.json({ Message: 'Refusé', EntityErrors: [error] }, { status: 403 });
  };
  lea!.prenom = 'Eve';
  expect([await save(lea!), ...(await Promise.all(later))]).toEqual([false, true, true]);
  expect([lea!.prenom, stateOf(lea!), server.bundles.at(-1)!.entities[0]]).toMatchObject([
    'Ève',
    'Unchanged',
    { prenom: 'Ève' },
  ]);
});

test('a file is saved without what somebody else has deleted, which is named with what was written there', async () => {
  const key = { personne_id: 'a', personne_liee_id: 'b' };
  server.rows['personne'] = [
    { id: 'a', nom: 'Roy', prenom: 'Léa' },
    { id: 'b', nom: 'Cyr', prenom: 'Ève' },
  ];
  server.rows['allergie_personne'] = [{ id: 4, personne_id: 'a', allergie_id: 3 }];
  server.rows['personne_lien'] = [{ id: 7, ...key, type: 1 }];
  const [lea] = await datacontext.personne.getAll();
  const [lien] = await datacontext.personne_lien.base.getAll();
  const [allergie] = await datacontext.allergie_personne.getAll();
  const edition = TestBed.runInInjectionContext(() => datacontext.edit());
  lien!.type = -106;
  lien!.personne_id = 'b';
  allergie!.note = 'EpiPen dans le sac';
  const errors = [lien!, allergie!].map((row) => ({
    ErrorName: 'deleted',
    EntityTypeName: `${(row as unknown as Cached).entityType.shortName}:#TolvanexAppWeb`,
    KeyValues: [row.id],
    ErrorMessage: 'Supprimé',
  }));
  server.refuse = () =>
    server.bundles.at(-1)!.entities.length > 1 || !lea!.nom!.includes('-')
      ? Response.json({ Message: 'Refusé', EntityErrors: errors }, { status: 403 })
      : undefined;
  // Without anything else to save it is refused as a whole.
  expect(await edition.save({ withoutDeleted: true })).toBe(false);
  lea!.nom = 'Roy-Cyr';
  shown = undefined;
  expect(await edition.save({ withoutDeleted: true })).toBe(true);
  expect([stateOf(lea!), stateOf(lien!), edition.changes()]).toEqual(['Unchanged', 'Detached', []]);
  const { message } = shown as unknown as { message: string };
  expect(message).toContain('Contact : Cyr Ève\n');
  expect(message).toContain('EpiPen dans le sac');
});

test('what somebody else has deleted stays until its user has given up her changes, and then leaves the lists', async () => {
  server.rows['allergie'] = [{ id: 3, description: 'Noix' }];
  const [noix] = await datacontext.allergie.getAll();
  const deleted = { ErrorName: 'deleted', EntityTypeName: 'allergie:#TolvanexAppWeb', KeyValues: [3] };
  server.refuse = () =>
    Response.json(
      { Message: 'Refusé', EntityErrors: [{ ...deleted, ErrorMessage: 'Supprimé' }] },
      { status: 403 },
    );
  noix!.description = 'Noix de Grenoble';
  expect(await datacontext.save()).toBe(false);
  expect(datacontext.allergie.getAllLocalSync()).toEqual([noix]);
  datacontext.cancel();
  expect(datacontext.allergie.getAllLocalSync()).toEqual([]);
});

test('who gives up what she wrote sees what somebody else has written there meanwhile', async () => {
  const [lea] = await datacontext.personne.getAll();
  const changed = { ErrorName: 'changed', EntityTypeName: 'personne:#TolvanexAppWeb', KeyValues: ['a'] };
  const errorOf = (PropertyName: string, stored: unknown) => ({
    ...changed,
    PropertyName,
    ErrorMessage: 'Modifié',
    Custom: { stored },
  });
  const EntityErrors = [errorOf('adresse', '2, rue B'), errorOf('date_naissance', '2022-03-05T00:00:00')];
  server.refuse = () => Response.json({ Message: 'Refusé', EntityErrors }, { status: 403 });
  lea!.adresse = '1, rue A';
  lea!.date_naissance = new Date(2022, 2, 6);
  // The dialog gives no choice here: she goes back to her own.
  expect(await datacontext.save({ only: [lea!] })).toBe(false);
  expect(lea!.adresse).toBe('1, rue A');
  datacontext.cancel();
  expect([lea!.adresse, lea!.date_naissance, stateOf(lea!)]).toEqual([
    '2, rue B',
    new Date(2022, 2, 5),
    'Unchanged',
  ]);

  lea!.adresse = '1, rue A';
  await datacontext.save({ only: [lea!] });
  server.refuse = undefined;
  expect(await datacontext.save()).toBe(true);
  lea!.adresse = '3, rue C';
  datacontext.cancel();
  expect(lea!.adresse).toBe('1, rue A');
});

test('a failed save loses nothing', async () => {
  const [lea] = await datacontext.personne.getAll();
  lea!.nom = 'Roy-Cyr';
  server.refuse = () => Response.json({ Message: 'Hors service' }, { status: 400 });
  await expect(datacontext.save()).rejects.toThrow('Hors service');
  expect([lea!.nom, stateOf(lea!)]).toEqual(['Roy-Cyr', 'Modified']);
  datacontext.cancel();
  expect(lea!.nom).toBe('Roy');
});

test('device-only fields are never sent and make nothing pending', async () => {
  const [lea] = await datacontext.personne.getAll();
  lea!.isNew = true;
  expect(datacontext.manager.hasChanges()).toBe(false);
  lea!.nom = 'Cyr';
  await datacontext.save();
  expect(Object.keys(server.bundles[0]!.entities[0]!)).not.toContain('isNew');
  expect(lea!.nomcomplet).toBe('Cyr Léa');
});

test('a screen can check some types only', async () => {
  datacontext.allergie.create();
  expect(datacontext.validate(['contrat'])).toBe(true);
  expect(datacontext.validate([])).toBe(true);
  expect(shown).toBeUndefined();
  expect(datacontext.validate()).toBe(false);
  expect(await rowsShown()).toEqual([['Description', 'Ce champ est obligatoire', null]]);
});

test('giving up a new row that nobody has written in is no news', async () => {
  const told = vi.spyOn(TestBed.inject(Common), 'broadcast');
  const news = () => told.mock.calls.filter(([name]) => name === events.tolvanexNotification).length;
  datacontext.allergie.create();
  await new Promise((resolve) => setTimeout(resolve));
  datacontext.cancel();
  expect(news()).toBe(0);
  const written = datacontext.allergie.create();
  await new Promise((resolve) => setTimeout(resolve));
  written.description = 'Noix';
  datacontext.cancel();
  expect(news()).toBe(1);
});
