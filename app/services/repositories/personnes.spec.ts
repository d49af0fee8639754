/*
 * Runs the repositories of persons, roles, groups, alerts and ties against a fake server whose
 * tables are the arrays in `server.rows`. Before each test a new server is filled with five
 * persons and the application is started, so changes to tables or cache do not reach the next
 * test. Tests replace a table to play a change made elsewhere, load again, then look at what the
 * cache holds. `server.of` gives the requests made for a type, which shows whether an answer came
 * from the server or from the cache.
 */
import { TestBed } from '@angular/core/testing';
import type { Datacontext } from '../datacontext.ts';
import { Security } from '../security.ts';
import { TestServer, startApplication } from '../testing.ts';

let server: TestServer;
let datacontext: Datacontext;

beforeEach(async () => {
  server = new TestServer();
  const employe = { personne_type_id: 2, statut: 208 };
  // One person for each case of the lists: an employee with a home daycare, one with an accented
  // name, one without a name, an inactive one and an active child.
  server.rows['personne'] = [
    { id: 'r', nom: 'roy', prenom: 'Eva', mf_id: 'm', ...employe },
    { id: 'e', nom: 'élie', prenom: 'Ana', ...employe },
    { id: 'x', ...employe },
    { id: 'i', nom: 'Inactif', personne_type_id: 2, statut: 209 },
    { id: 'l', nom: 'Léa', personne_type_id: -1, statut: 208 },
  ];
  datacontext = await startApplication();
});
afterEach(() => vi.unstubAllGlobals());

test('lists of persons: active ones of the kind, in alphabetical order', async () => {
  // The `Sync` lists read the cache alone, so they are empty until something has loaded the
  // persons.
  expect(datacontext.personne.getAllEmployeSync()).toEqual([]);
  await datacontext.personne.getAll();
  const employes = await datacontext.personne.getEmployeListe();
  // A missing name sorts before text, and "élie" stands before "roy" because accents are folded
  // for the order; by bare character codes "é" would follow "r". The letter keeps its accent, as
  // it is the first character of `nomcomplet` in upper case.
  expect(employes.map(({ id, letter }) => [id, letter])).toEqual([
    ['x', null],
    ['e', 'É'],
    ['r', 'R'],
  ]);
  server.rows['milieu_familial'] = [{ id: 'm', nom: 'Chez Eva', place_total: 6, statut: 208 }];
  await datacontext.milieu_familial.getAll();
  // The condition is joined to "active employee" with `and`; of the three active ones only "r" has
  // a home daycare.
  const [rsg] = await datacontext.personne.getRsgListe({
    predicate: { milieu_familial: { id: { ne: null } } },
  });
  expect(rsg).toMatchObject({ nomcomplet: 'roy Eva', milieu_familial_place_total: 6 });
  expect(datacontext.personne.getAllEnfantSync().map(({ id }) => id)).toEqual(['l']);
  // A caller's condition narrows the list and cannot replace its type: nobody is both a child and
  // an employee.
  expect(datacontext.personne.getAllEnfantSync({ personne_type_id: 2 })).toEqual([]);
  // The first `getAll` covers the narrower lists after it, which therefore ask nothing more.
  expect(server.of('personne')).toHaveLength(1);
});

test('who was entered or moved since the lists were loaded is asked for alone', async () => {
  await datacontext.personne.getAll();
  const [first, , , , lea] = server.rows['personne'] as readonly Readonly<Record<string, unknown>>[];
  // "r" is unchanged, "l" has moved to another group and "n" is new, so just the last two need
  // their full records.
  server.rows['personne'] = [first!, { ...lea, mf_id: 'lapins' }, { id: 'n', personne_type_id: -1 }];
  await datacontext.personne.getNewPresence();
  await datacontext.personne.getNewPresence();
  // Three requests: the full list, the few fields that are compared, and the records of "l" and
  // "n". The second `getNewPresence` falls within the 60,000 ms after the first and returns
  // without asking.
  expect(server.of('personne').map((path) => path.match(/id eq '(.)'/g))).toEqual([
    null,
    null,
    ["id eq 'l'", "id eq 'n'"],
  ]);
  expect(datacontext.personne.getByIdSync('l')?.mf_id).toBe('lapins');
  expect(datacontext.personne.getByIdSync('n')).not.toBeNull();
});

test('an account that the server has just made joins the persons, with nothing to send', async () => {
  await datacontext.personne.getAll();
  datacontext.personne.createUser({ id: 'i', statut: 208, personne_type_id: 3 });
  datacontext.personne.createUser({ id: 'n', statut: -100, personne_type_id: 3 });
  // The account's three fields are merged into the cached person: the status goes from 209 to 208,
  // and the name stays.
  expect(datacontext.personne.getByIdSync('i')).toMatchObject({
    nom: 'Inactif',
    statut: 208,
    personne_type_id: 3,
  });
  expect(datacontext.personne.getByIdSync('n')).toMatchObject({ statut: -100 });
  expect(datacontext.manager.hasChanges()).toBe(false);
});

// `includeNull` decides only for a person without an installation; it lets in neither someone of
// installation 6 nor a missing person.
test.each([
  ['here', { installation_id: 5 }, false, true],
  ['elsewhere', { installation_id: 6 }, true, false],
  ['nowhere', { installation_id: null }, false, false],
  ['nowhere, which may count', { installation_id: null }, true, true],
  ['nobody', null, true, false],
])('persons of the selected installation: %s', (_, personne, includeNull, expected) => {
  vi.spyOn(TestBed.inject(Security), 'getInstallationId').mockReturnValue(5);
  expect(datacontext.personne.filtrerPersonneInstallation(personne, includeNull)).toBe(expected);
});

test('a role that is taken away and given back before the save needs none', async () => {
  server.rows['role_personne'] = [{ role_id: 1, personne_id: 'r' }];
  const [role] = await datacontext.role_personne.getAll();
  datacontext.role_personne.remove(role!);
  expect(await datacontext.role_personne.hasAdmin('r')).toBe(false);
  // Until the save, the removed role stays in the cache marked as deleted, and `create` with the
  // same key revives that very object. A second one would leave changes to send.
  expect(datacontext.role_personne.getLocalById([1, 'r'], true)).toBe(role);
  expect(datacontext.role_personne.create(1, 'r')).toBe(role);
  expect(datacontext.manager.hasChanges()).toBe(false);
  datacontext.role_personne.create(19, 'r');
  expect(await datacontext.role_personne.hasAccesGestionnaireFt('r')).toBe(false);
  datacontext.role_personne.create(20, 'r');
  expect(await datacontext.role_personne.hasAccesGestionnaireFt('r')).toBe(true);
});

test('the archived groups of the list editor leave the active ones where they are', async () => {
  server.rows['milieu_familial'] = [{ id: 'm', nom: 'Papillons', statut: 208 }];
  await datacontext.milieu_familial.getAll();
  // The server now returns the archived group alone, so "Papillons" can only come from the cache.
  server.rows['milieu_familial'] = [{ id: 'v', nom: 'Vieux', statut: 220 }];
  await datacontext.milieu_familial.getAllStatus({ forceRemote: true, predicate: { statut: 220 } });
  expect(server.of('milieu_familial')[1]).toContain('allStatus=true');
  expect(datacontext.milieu_familial.getAllLocalSync().map(({ nom }) => nom)).toEqual(['Papillons', 'Vieux']);
  expect((await datacontext.milieu_familial.getAll()).map(({ nom }) => nom)).toEqual(['Papillons']);
});

test('alert settings come with their alerts, and subscriptions are those of one person', async () => {
  server.rows['rappel'] = [{ id: 3, description: 'Anniversaire' }];
  server.rows['rappel_bc'] = [{ rappel_id: 3, statut: 1 }];
  server.rows['rappel_personne'] = [{ rappel_id: 3, personne_id: 'r', key_value: 'PARAM' }];
  const [setting] = await datacontext.rappel.getAll({ predicate: { statut: 1 } });
  expect(setting!.rappel!.description).toBe('Anniversaire');
  // This subscription is not saved yet; loading those of "r" must not drop it.
  const pending = datacontext.rappel.createRappelPersonne(3, 'e');
  await datacontext.rappel.getRappelPersonneById('r');
  expect(datacontext.rappel.getLocalRappelPersonneById(3, 'r')).not.toBeNull();
  expect(datacontext.rappel.getLocalRappelPersonneById(3, 'e')).toBe(pending);
});

test('a child comes with her ties in both directions, parents first, and loses those that the server has undone', async () => {
  const { personne_lien } = datacontext;
  server.rows['personne'] = [
    { id: 'lea', personne_type_id: -1 },
    { id: 'frere', prenom: 'Noé', personne_type_id: -1 },
    { id: 'mere', prenom: 'Oana', personne_type_id: 1 },
  ];
  const [reverse, forward] = [
    { id: 1, personne_id: 'frere', personne_liee_id: 'lea', type: -109 },
    { id: 2, personne_id: 'lea', personne_liee_id: 'mere', type: -106 },
  ];
  const other = { id: 3, personne_id: 'tom', personne_liee_id: 'mere', type: -106 };
  server.rows['personne_lien'] = [reverse!, forward!, other];
  await personne_lien.getAll();
  // The tie of "tom" is gone from the server too, but a query about "lea" says nothing of it, so
  // it stays cached to the end.
  server.rows['personne_lien'] = [reverse!, forward!];
  const ties = await personne_lien.getPersonneLienFromPersonne('lea');
  // The order is by type of the person at the `personne_liee` end, descending: the mother's 1
  // comes before Léa's own -1.
  expect(ties.map(({ personne, personne_liee }) => [personne?.id, personne_liee?.id])).toEqual([
    ['lea', 'mere'],
    ['frere', 'lea'],
  ]);
  server.rows['personne_lien'] = [forward!];
  await personne_lien.getPersonneLienFromPersonne('lea');
  // Tie 1 matched the query and was not returned, so it left the cache; tie 3 lies outside the
  // query.
  expect(personne_lien.getAllLocalSync().map(({ id }) => id)).toEqual([2, 3]);
});

test('screens ask by type what the user may change', async () => {
  const userId = TestBed.inject(Security).getUserId();
  server.rows['role_personne'] = [{ role_id: 9, personne_id: userId }];
  await datacontext.role_personne.refreshAll();
  expect(await datacontext.role_personne.mayChange('journal')).toBe(true);
  expect(await datacontext.role_personne.mayChange('liste_rappel_param')).toBe(false);
  // Rights may differ by field: the same role opens the photo colour of a person but not the
  // status.
  expect(await datacontext.role_personne.mayChange('personne', 'couleur_photo')).toBe(true);
  expect(await datacontext.role_personne.mayChange('personne', 'statut')).toBe(false);
});
