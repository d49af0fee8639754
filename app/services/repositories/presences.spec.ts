import type { Entity as Cached } from 'breeze-client';
import type { Datacontext } from '../datacontext.ts';
import { TestServer, startApplication } from '../testing.ts';

let server: TestServer;
let datacontext: Datacontext;

beforeEach(async () => {
  server = new TestServer();
  datacontext = await startApplication();
});
afterEach(() => vi.unstubAllGlobals());

const lea = { id: 'lea', bc_id: 7, mf_id: 'A' };
const stateOf = (row: object) => (row as Cached).entityAspect.entityState.name;

test('a day record begins as an absence of today, and its key follows the order of making', () => {
  const first = datacontext.presence_histo.create(lea, 3);
  const second = datacontext.presence_histo.create(null, null, { statut: 0, service_id: 4 });
  expect(first).toMatchObject({
    id: -999_999,
    personne_id: 'lea',
    mf_id: 'A',
    installation_id: 3,
    statut: 2,
    horairecode_id: 240,
    imported: 0,
    start_time: new Date(new Date().setHours(0, 0, 0, 0)),
  });
  expect(second).toMatchObject({ id: -999_998, personne_id: null, statut: 2, service_id: 4 });
  expect(datacontext.presence_histo.create(lea, 3, { id: 57 }).id).toBe(57);
});

test('what a hub tells of a row joins the cache, and nothing of it is sent', async () => {
  server.rows['presence_debuts'] = [{ id: 5, personne_id: 'lea', bc_id: 7 }];
  const [punch] = await datacontext.presence_debuts.getAll();
  const debut = new Date(2026, 2, 2, 8);
  expect(datacontext.presence_debuts.receive({ id: 5, debut })).toBe(punch);
  expect(punch).toMatchObject({ personne_id: 'lea', bc_id: 7, debut });
  datacontext.presence_debuts.receive({ id: 6, personne_id: 'noe' });
  expect(datacontext.presence_debuts.getAllLocalSync()).toHaveLength(2);
  expect(datacontext.manager.hasChanges()).toBe(false);
  punch!.bc_id = 8;
  datacontext.presence_debuts.receive({ id: 5, bc_id: 9 });
  expect([punch!.bc_id, stateOf(punch!)]).toEqual([8, 'Modified']);
});

test('hours that the office corrects are sent as it has read them', async () => {
  server.rows['presence_histo'] = [{ id: 5, start_time: '2026-03-02T08:00:00', statut: 0 }];
  const [presence] = await datacontext.presence_histo.getAll();
  presence!.end_time = new Date(2026, 2, 2, 16, 30);
  await datacontext.save();
  const times = { start_time: '2026-03-02T08:00:00', end_time: '2026-03-02T16:30:00' };
  expect(server.bundles[0]!.entities[0]).toMatchObject(times);
});

test("a look at last week's moves leaves those of today in the cache, where the cards find them without a network", async () => {
  const { presence_histo } = datacontext;
  const move = (id: number, date: string) => ({ id, personne_id: 'lea', date: `${date}T00:00:00` });
  server.rows['presence_lieu'] = [move(1, '2026-03-09')];
  await presence_histo.getPresenceLieu();
  server.rows['presence_lieu'] = [move(2, '2026-03-02'), move(3, '2026-03-08')];
  await presence_histo.getPresenceLieuWithRangeDate('2026-03-02', '2026-03-08');
  server.rows['presence_lieu'] = [move(2, '2026-03-02')];
  await presence_histo.getPresenceLieuWithRangeDate('2026-03-02', '2026-03-08');
  expect(presence_histo.lieux.getAllLocalSync({ order: 'id' }).map(({ id }) => id)).toEqual([1, 2]);
});
