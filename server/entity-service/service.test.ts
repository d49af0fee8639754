import {
  type AjaxConfig,
  config,
  DataType,
  EntityManager,
  EntityQuery,
  MetadataStore,
  NamingConvention,
  Predicate,
} from 'breeze-client';
import { DataServiceWebApiAdapter } from 'breeze-client/adapter-data-service-webapi';
import { ModelLibraryBackingStoreAdapter } from 'breeze-client/adapter-model-library-backing-store';
import { UriBuilderODataAdapter } from 'breeze-client/adapter-uri-builder-odata';
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Entity, TypeName } from '#domain/entities/index';
import { backend, signIn } from '../testing.ts';

const direction = await signIn('direction');
const db = backend.databases.cpe;

/** Carries the entity client's requests to the back-end without a network. */
class InjectedAjax {
  readonly name = 'injected';
  readonly defaultSettings = {};
  initialize() {}
  ajax({ url, type, params, data, success, error }: AjaxConfig) {
    const query = new URLSearchParams(params as Record<string, string>).toString();
    const path = `${url}${query && (url.includes('?') ? '&' : '?')}${query}`;
    const answer = (status: number, data: unknown) => ({
      config: {} as AjaxConfig,
      status,
      data,
      getHeaders: () => '',
    });
    const call =
      type === 'POST' ? direction.post(path, JSON.parse(String(data)) as object) : direction.get(path);
    call.then(
      (result) => success(answer(200, result)),
      (failure: { status: number }) => error(answer(failure.status, failure)),
    );
  }
}
ModelLibraryBackingStoreAdapter.register();
UriBuilderODataAdapter.register();
config.registerAdapter('ajax', InjectedAjax as never);
config.initializeAdapterInstance('ajax', 'injected', true);
DataServiceWebApiAdapter.register();
DataType.parseDateFromServer = (text: string) => new Date(text);

const metadataStore = new MetadataStore({ namingConvention: NamingConvention.none });
await metadataStore.fetchMetadata('/breeze/Breeze');
const device = () => new EntityManager({ serviceName: '/breeze/Breeze', metadataStore });
const create = <T extends TypeName>(manager: EntityManager, type: T, values: object) =>
  manager.createEntity(type, values) as unknown as Entity<T>;

db.atomic(() => {
  db.save('milieu_familial', { id: 'essai-a', nom: 'Les Étoiles' });
  db.save('milieu_familial', { id: 'essai-b', nom: 'Les Ânons' });
  for (const [id, nom, mf_id, date_naissance] of [
    ['essai-1', 'Élie', 'essai-a', '2022-09-01T00:00:00'],
    ['essai-2', "O'Neil", 'essai-b', '2023-01-15T00:00:00'],
    ['essai-3', 'Durand', null, null],
  ] as const) {
    db.save('personne', { id, nom, mf_id, date_naissance, secteur: 'essai' });
  }
  db.save('allergie_personne', { personne_id: 'essai-1', allergie_id: 1, epipen: true });
  db.save('allergie_personne', { personne_id: 'essai-2', allergie_id: 1, epipen: false });
});

const where = (...parts: unknown[]) => Predicate.create(...(parts as [string, string, string]));
const mine = where('secteur', '==', 'essai');
const manyKeys = ['essai-1', 'essai-3', ...Array.from({ length: 2000 }, (_, i) => `aucun-${i}`)];

for (const [what, condition, found] of [
  ['a text in any case, accents included', where('nom', 'startswith', 'é'), ['essai-1']],
  ['a text with an apostrophe', where('nom', '==', "O'Neil"), ['essai-2']],
  ['nothing', where('mf_id', '==', null), ['essai-3']],
  [
    'neither of two',
    Predicate.and([where('nom', '==', 'Élie').not(), where('id', '==', 'essai-2').not()]),
    ['essai-3'],
  ],
  ['a day given in UTC', where('date_naissance', '==', new Date(2022, 8, 1)), ['essai-1']],
  ['a field of a relation', where('milieu_familial.nom', 'contains', 'toil'), ['essai-1']],
  ['one of a list', where('allergie_personne', 'any', 'epipen', '==', true), ['essai-1']],
  ['all of a list', where('allergie_personne', 'all', 'epipen', '==', true), ['essai-1', 'essai-3']],
  ['more keys than SQL can compare one by one', where('id', 'in', manyKeys), ['essai-1', 'essai-3']],
] as const) {
  test(`a query finds ${what}`, async () => {
    const query = EntityQuery.from('personne').where(Predicate.and([mine, condition]));
    const { results } = await device().executeQuery(query);
    assert.deepEqual(results.map(({ id }) => id).sort(), found);
  });
}

test('rows come in the order of a relation, page by page, with their total and what was expanded', async () => {
  const query = EntityQuery.from('personne').where(mine).orderBy('milieu_familial.nom desc').skip(1).take(1);
  const { results, inlineCount } = await device().executeQuery(query.expand('milieu_familial').inlineCount());
  const [person] = results as Entity<'personne'>[];
  assert.equal(person?.nom, "O'Neil");
  assert.equal(person.milieu_familial?.nom, 'Les Ânons');
  assert.equal(person.date_naissance?.getTime(), new Date(2023, 0, 15).getTime());
  assert.equal(inlineCount, 3);
});

test('a projection gives plain rows', async () => {
  const query = EntityQuery.from('personne').where('id', '==', 'essai-1').select('nom,milieu_familial.nom');
  const { results } = await device().executeQuery(query);
  assert.deepEqual(results, [{ nom: 'Élie', milieu_familial_nom: 'Les Étoiles' }]);
});

test('a column that is named thousands of times is read once', async () => {
  const select = Array(3000).fill('nom').join();
  const rows = await direction.get(`/breeze/Breeze/personne?$filter=id eq 'essai-1'&$select=${select}`);
  assert.deepEqual(rows, [{ nom: 'Élie' }]);
});

for (const [query, status, problem] of [
  ['personne?$filter=age eq 3', 400, /age/],
  ["personne?$filter=nom resembles 'L'", 400, /resembles/],
  ["personne?$filter=nom eq 'L", 400, /nom|inattendu/],
  ["personne?$filter=shout(nom) eq 'L'", 400, /shout/],
  ["personne?$filter=constructor(nom) eq 'L'", 400, /constructor/],
  ["personne?$filter=date_naissance gt 'hier'", 400, /hier/],
  ["personne?$filter=date_naissance gt datetime'2026-02-31'", 400, /2026-02-31/],
  [`personne?$filter=${Array(1500).fill("startswith(nom,'L')").join(' or ')}`, 400, /trop de conditions/],
  [
    // One such line held up all houses.
    'personne?$filter=horaire/any(a: a/personne/horaire/any(b: b/id lt 0))',
    400,
    /any/,
  ],
  [`personne?$filter=${Array(11).fill('horaire/any(a: a/id lt 0)').join(' or ')}`, 400, /trop de conditions/],
  ['presence_histo?$filter=personne/presence_histo/any(a: a/id lt 0)', 400, /derrière une autre ligne/],
  [`personne?$filter=${Array(31).fill('id ne null').join(' and ')}`, 400, /trop de conditions/],
  ['personne?$orderby=nom,prenom,note,ville,adresse,usager', 400, /\$orderby/],
  ['personne?$expand=presence_histo', 400, /presence_histo/],
  ['personne?$expand=grand_pere', 400, /grand_pere/],
  ['personne?$expand=horaire.personne.horaire', 400, /trop long/],
  ['personne?$orderby=nom; DROP TABLE personne', 400, /DROP/],
  ['personne?$top=-1', 400, /\$top/],
  ['personne?$apply=x', 400, /\$apply/],
  ['licorne', 404, /licorne/],
] as const) {
  test(`a query is refused by name: ${query.slice(0, 80)}`, async () => {
    const refused = direction.get(`/breeze/Breeze/${encodeURI(query)}`);
    await assert.rejects(refused, (failure: { status: number; Message: string }) => {
      assert.equal(failure.status, status);
      return problem.test(failure.Message);
    });
  });
}

test('new rows get their keys, and rows that name them follow', async () => {
  const manager = device();
  const horaire = create(manager, 'horaire', { personne_id: 'essai-1', start_time: new Date(2030, 5, 3) });
  const jour = create(manager, 'presence_histo', { personne_id: 'essai-1', horaire_id: horaire.id });
  assert.ok(horaire.id! < 0);
  await manager.saveChanges();
  assert.ok(horaire.id! > 0);
  assert.equal(jour.horaire_id, horaire.id);
  assert.equal(db.one('horaire', { id: horaire.id })?.start_time, '2030-06-03T00:00:00');
  assert.ok(!manager.hasChanges());
});

test('a new row that names one which came with no bundle is refused', async () => {
  const presence = { id: -1, personne_id: 'essai-1', horaire_id: -77 };
  await assert.rejects(direction.save(['presence_histo', 'Added', presence]), { status: 403 });
  assert.equal(db.one('presence_histo', { horaire_id: -77 }), undefined);
});

test('nobody takes the last number: new rows would get none any more', async () => {
  const last = { id: 2 ** 31 - 1, personne_id: 'essai-1' };
  await assert.rejects(direction.save(['journal', 'Added', last]), { status: 403 });
  const alert = { rappel_id: last.id, sujet: 'Essai' };
  await assert.rejects(direction.save(['rappel_bc', 'Added', alert]), { status: 403 });
  const followUp = {
    id: last.id,
    parentId: db.save('evenement', { personne_id: 'essai-1' }).id,
    date: '2030-01-01',
  };
  await assert.rejects(direction.post('/api/event/saveFollowup', followUp), { status: 400 });
});

test('two devices that change different fields of a row keep both changes', async () => {
  const devices = [device(), device()];
  const rows = await Promise.all(
    devices.map(async (manager) => {
      const { results } = await manager.executeQuery(
        EntityQuery.from('personne').where('id', '==', 'essai-3'),
      );
      return results[0] as Entity<'personne'>;
    }),
  );
  rows[0]!.prenom = 'Anne';
  rows[1]!.ville = 'Lévis';
  for (const manager of devices) await manager.saveChanges();
  const saved = db.one('personne', { id: 'essai-3' });
  assert.deepEqual([saved?.prenom, saved?.ville], ['Anne', 'Lévis']);
});

test('what two people add alike stands once; another row under the same key is refused', async () => {
  const add = (demande_conge: boolean) => {
    const one = device();
    create(one, 'educatrice_installation', { personne_id: 'essai-3', installation_id: 1, demande_conge });
    return one.saveChanges();
  };
  await add(true);
  await add(true);
  await assert.rejects(add(false));
});

test('a bundle with one refused row changes nothing, and the refusal is shown at that row', async () => {
  const manager = device();
  const { results } = await manager.executeQuery(
    EntityQuery.from('allergie_personne').where('personne_id', '==', 'essai-2'),
  );
  const gone = results[0] as Entity<'allergie_personne'>;
  db.remove('allergie_personne', { id: gone.id });
  gone.note = 'trop tard';
  create(manager, 'journal', { personne_id: 'essai-2' });
  await assert.rejects(manager.saveChanges(), /supprimé entre-temps/);
  assert.equal(db.all('journal', { personne_id: 'essai-2' }).length, 0);
  const [problem] = (
    gone as unknown as { entityAspect: { getValidationErrors(): { errorMessage: string }[] } }
  ).entityAspect.getValidationErrors();
  assert.match(problem!.errorMessage, /supprimé entre-temps/);
});

const bundle = (entity: object, tag?: string) => ({ entities: [entity], saveOptions: { tag } });
const added = { entityTypeName: 'journal:#TolvanexAppWeb', entityState: 'Added' };

test('a bundle sent again under its tag is saved once and gets its first answer', async () => {
  const sent = bundle({ id: -1, personne_id: 'essai-3', entityAspect: added }, 'essai');
  const first = await direction.post<object>('/breeze/Breeze/SaveChanges', sent);
  const again = await direction.post('/breeze/Breeze/SaveChanges', sent);
  assert.deepEqual(again, { ...first, IsRepeated: true });
  assert.equal(db.all('journal', { personne_id: 'essai-3' }).length, 1);
});

for (const [problem, sent] of [
  ['entities', {}],
  ['licorne', bundle({ id: 1, entityAspect: { entityTypeName: 'licorne', entityState: 'Added' } })],
  ['corne', bundle({ id: -1, corne: 1, entityAspect: added })],
  ['Perdu', bundle({ id: -1, entityAspect: { ...added, entityState: 'Perdu' } })],
  ['journal.id', bundle({ id: 'un', entityAspect: added })],
] as const) {
  test(`a broken bundle is refused for good, and its fault is named: ${problem}`, async () => {
    type Refused = { status: number; Message: string; InnerException: { ExceptionType: string } };
    await assert.rejects(direction.post('/breeze/Breeze/SaveChanges', sent), (refused: Refused) => {
      assert.equal(refused.status, 400);
      assert.match(refused.InnerException.ExceptionType, /DbUpdateException$/);
      return refused.Message.includes(problem);
    });
  });
}
