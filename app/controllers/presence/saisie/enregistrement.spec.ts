import { TestBed } from '@angular/core/testing';
import { namespace } from '#domain/entities/index';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import type { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Leftovers } from '../../../services/unsent/leftovers.ts';
import { waitingStore } from '../../../services/unsent/waitingStore.ts';
import { TestLocks, TestServer, startApplication } from '../../../services/testing.ts';
import { Unsent } from '../../../services/unsent/unsent.ts';
import { Enregistrement } from './enregistrement.ts';

let server: TestServer;
let locks: TestLocks;
let datacontext: Datacontext;
let enregistrement: Enregistrement;
const arrivees = () => datacontext.presence_debuts.getAllLocalSync().map(({ personne_id }) => personne_id);

async function start(module?: string): Promise<void> {
  server = new TestServer();
  server.settings = { saveChanges: { timeBeforeRetry: 1 }, http: { timeBeforeRetry: 1 } };
  datacontext = await startApplication(module);
  enregistrement = TestBed.inject(Enregistrement);
  vi.spyOn(TestBed.inject(Common), 'showUibModal').mockResolvedValue(undefined);
}

beforeEach(async () => {
  indexedDB = new IDBFactory();
  locks = new TestLocks();
  sessionStorage.clear();
  sessionStorage.setItem('userName', 'lea@demo.example');
  await start();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  [
    'a row that the server refuses',
    { EntityErrors: [{ ErrorName: 'x', ErrorMessage: 'Jour verrouillé' }] },
    403,
  ],
  ['a final failure', { Message: 'Jour verrouillé' }, 400],
])('%s is taken back, and the next arrival is saved', async (_, answer, status) => {
  const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
  const zoe = datacontext.presence_debuts.create({ personne_id: 'zoé' });
  server.refuse = () => {
    server.refuse = undefined;
    return Response.json(answer, { status });
  };
  const saved = [enregistrement.savePresence('Léa', [lea]), enregistrement.savePresence('Zoé', [zoe])];
  expect(enregistrement.enAttente()).toBe(2);
  expect(await Promise.all(saved)).toEqual([false, true]);
  expect([arrivees(), enregistrement.enAttente()]).toEqual([['zoé'], 0]);
  expect(datacontext.manager.hasChanges()).toBe(false);

  // Whoever did not read it finds it after the page has loaded anew.
  const told = TestBed.inject(Unsent).refus();
  expect(told.join()).toContain('Léa');
  await new Promise((resolve) => setTimeout(resolve, 20));
  locks.killPages();
  await start();
  await vi.waitFor(() => expect(TestBed.inject(Unsent).refus()).toEqual(told));
  await TestBed.inject(Unsent).dropRefus();
  expect(TestBed.inject(Unsent).refus()).toEqual([]);
});

test('a refused correction and a refused deletion bring the old hours back', async () => {
  server.rows['presence_debuts'] = [
    { id: 1, personne_id: 'léa', debut: '2026-03-02T08:00:00' },
    { id: 2, personne_id: 'zoé', debut: '2026-03-02T08:00:00' },
  ];
  const [lea, zoe] = await datacontext.presence_debuts.getAll();
  lea!.debut = new Date(2026, 2, 2, 9);
  datacontext.presence_debuts.remove(zoe!);
  server.refuse = () => Response.json({ Message: 'Non' }, { status: 400 });
  await enregistrement.savePresence('Heures', [lea!, zoe!]);
  expect(arrivees()).toEqual(['léa', 'zoé']);
  expect(lea!.debut).toEqual(new Date(2026, 2, 2, 8));
});

test('a call for which somebody waits leaves after its save, and again until it arrives', async () => {
  const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
  const statuses = [200, ...Array<number>(6).fill(503), 200];
  let calls = 0;
  server.refuse = () => {
    const status = statuses[calls++]!;
    return status === 200 ? undefined : Response.json({}, { status });
  };
  const puis = { path: 'presence/checkouthophop', isAwaited: true };
  expect(await enregistrement.savePresence('Avis', [lea], puis)).toBe(true);
  await vi.waitFor(() => expect(calls).toBe(statuses.length));
  expect(TestBed.inject(Common).showUibModal).not.toHaveBeenCalled();
});

test('a row at which the server breaks down holds up its person alone, and arrives later under the same tag', async () => {
  const [lea, zoe] = ['léa', 'zoé'].map((personne_id) => datacontext.presence_debuts.create({ personne_id }));
  const depart = datacontext.presence_fins.create({ personne_id: 'léa' });
  let isIll = true;
  server.refuse = () => {
    const isLea = server.bundles.at(-1)!.entities[0]!['personne_id'] === 'léa';
    return isIll && isLea ? Response.json({}, { status: 500 }) : undefined;
  };
  const saved = [lea!, depart].map((row) => enregistrement.savePresence('Léa', [row]));
  expect(await enregistrement.savePresence('Zoé', [zoe!])).toBe(true);
  expect(enregistrement.enAttente()).toBe(2);
  datacontext.allergie.create({ description: 'Noix' });
  expect(await datacontext.save()).toBe(true);
  expect(server.bundles.findLast(({ entities }) => !entities[0]!['personne_id'])!.entities).toHaveLength(1);
  expect(await datacontext.goOffline()).toBe(false);
  isIll = false;
  expect(await Promise.all(saved)).toEqual([true, true]);
  const ofLea = server.bundles.filter(({ entities }) => entities[0]!['personne_id'] === 'léa');
  expect(ofLea.length).toBeGreaterThan(4);
  expect(new Set(ofLea.map(({ saveOptions }) => saveOptions.tag)).size).toBe(2);
  expect(arrivees()).toEqual(['léa', 'zoé']);
  expect(datacontext.manager.hasChanges()).toBe(false);
});

test('a notice at which the server breaks down holds up no other that the same user has read', async () => {
  const [one, two] = [1, 2].map((presence_arrivee_depart_id) =>
    datacontext.presence_histo.createPresenceArriveeDepartNotification({
      presence_arrivee_depart_id,
      personne_id: 'moi',
      date_read: new Date(),
    }),
  );
  let isIll = true;
  server.refuse = () => {
    const isOne = server.bundles.at(-1)!.entities[0]!['presence_arrivee_depart_id'] === 1;
    return isIll && isOne ? Response.json({}, { status: 500 }) : undefined;
  };
  const saved = enregistrement.savePresence('Avis', [one!]);
  expect(await enregistrement.savePresence('Avis', [two!])).toBe(true);
  expect(enregistrement.enAttente()).toBe(1);
  isIll = false;
  expect(await saved).toBe(true);
});

describe('the page is killed while the network is silent', () => {
  /** What the device keeps, once it has the actions of that number. */
  const kept = (count: number) =>
    vi.waitFor(async () => {
      const texts = await Promise.all((await waitingStore.pages()).map((page) => waitingStore.read(page)));
      const actions = texts.flatMap(
        (text) => JSON.parse(text!).actions as { rows: object[]; geste: string }[],
      );
      expect(actions).toHaveLength(count);
      return actions;
    });
  const restart = async (module?: string) => {
    locks.killPages();
    await start(module);
  };
  /** What reached the server, in short. */
  const sent = () =>
    server.bundles.map(({ entities }) =>
      entities.map(({ entityAspect, id, personne_id }) => [entityAspect.entityState, id, personne_id]),
    );

  beforeEach(() => {
    server.lose = () => 'answer';
  });

  test('each action leaves at the next start, in order and under its tag, and the screen shows it', async () => {
    const [lea, zoe, noe] = ['léa', 'zoé', 'noé'].map((personne_id) =>
      datacontext.presence_debuts.create({ personne_id, debut: new Date(2026, 2, 2, 8) }),
    );
    for (const row of [lea!, zoe!, noe!]) void enregistrement.savePresence('Arrivée', [row]);
    await vi.waitFor(() => expect(server.bundles).toHaveLength(1));
    const [first] = server.bundles;
    // The first one has left, and may be stored.
    lea!.debut = new Date(2026, 2, 2, 9);
    void enregistrement.savePresence('Heures', [lea!]);
    datacontext.presence_debuts.remove(noe!);
    void enregistrement.savePresence('Heures', [noe!]);
    await kept(5);

    await restart();
    await kept(0);
    const [leaId, zoeId] = [lea!.id, zoe!.id];
    expect(sent()).toEqual([
      [['Added', leaId, 'léa']],
      [['Added', zoeId, 'zoé']],
      [['Modified', 1000 - leaId!, 'léa']],
    ]);
    expect(server.bundles[0]).toEqual(first);
    expect(server.bundles[2]!.entities[0]!.entityAspect).toMatchObject({
      originalValuesMap: { debut: first!.entities[0]!['debut'] },
    });
    expect(arrivees().toSorted()).toEqual(['léa', 'zoé']);
    expect(datacontext.manager.hasChanges()).toBe(false);
  });

  test.each([
    ['leaves from the next page', 2, 1],
    ['is of no use the day after', 3, 0],
  ])('a call for which somebody waits %s', async (_, day, asked) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 2, 17) });
    server.lose = undefined;
    // The save arrives, and nothing after it.
    server.held = new Promise(() => undefined);
    const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
    void enregistrement.savePresence('Avis', [lea], { path: 'presence/checkouthophop', isAwaited: true });
    await vi.waitFor(async () => expect(await kept(1)).toMatchObject([{ geste: 'Avis', rows: [] }]));
    vi.setSystemTime(new Date(2026, 2, day, 18));
    const http = vi.spyOn(NetworkManager.prototype, 'http').mockClear();
    await restart();
    await kept(0);
    const calls = () => http.mock.calls.filter(([{ url }]) => url.endsWith('checkouthophop'));
    await vi.waitFor(() => expect([calls().length, server.bundles.length]).toEqual([asked, 0]));
    await kept(0);
  });

  test('an arrival that was deleted after it left is deleted on the server', async () => {
    const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
    const { id } = lea;
    void enregistrement.savePresence('Arrivée', [lea]);
    await vi.waitFor(() => expect(server.bundles).toHaveLength(1));
    datacontext.presence_debuts.remove(lea);
    void enregistrement.savePresence('Heures', [lea]);
    await kept(2);
    await restart();
    await kept(0);
    expect(sent()).toEqual([[['Added', id, 'léa']], [['Deleted', 1000 - id!, 'léa']]]);
    expect(arrivees()).toEqual([]);
  });

  test('once a deletion has arrived, the day has no record of it any more, whatever the hub tells', async () => {
    const lea = { id: 7, personne_id: 'léa', start_time: new Date().toISOString(), statut: 0 };
    server.rows['presence_debuts'] = [{ id: 5, personne_id: 'léa' }];
    const [arrivee] = await datacontext.presence_debuts.getAll({ forceRemote: true });
    datacontext.presence_debuts.remove(arrivee!);
    void enregistrement.savePresence('Heures', [arrivee!]);
    await kept(1);
    locks.killPages();
    const starting = start();
    server.rows['presence_histo'] = [lea];
    server.lose = () => 'request';
    await starting;
    await datacontext.presence_histo.getAll({ forceRemote: true });
    expect(datacontext.presence_histo.getLocalById(7)).not.toBeNull();
    server.rows['presence_histo'] = [];
    server.lose = undefined;
    await kept(0);
    await vi.waitFor(() => expect(datacontext.presence_histo.getLocalById(7)).toBeNull());
  });

  test('an arrival that the server has stored already is not sent again, whatever it thinks of tags', async () => {
    const debut = new Date(2026, 2, 2, 8, 0, 7, 321);
    const lea = datacontext.presence_debuts.create({ personne_id: 'léa', debut });
    void enregistrement.savePresence('Arrivée', [lea]);
    await vi.waitFor(() => expect(server.bundles).toHaveLength(1));
    lea.debut = new Date(2026, 2, 2, 9);
    void enregistrement.savePresence('Heures', [lea]);
    await kept(2);
    locks.killPages();
    const starting = start();
    server.rows['presence_debuts'] = [
      { id: 55, personne_id: 'léa', debut: '2026-03-02T07:30:00' },
      { id: 56, personne_id: 'léa', debut: '2026-03-02T08:00:07' },
    ];
    await starting;
    await kept(0);
    expect(sent()).toEqual([[['Modified', 56, 'léa']]]);
  });

  test('what a colleague has deleted since the answer that got lost does not come back', async () => {
    const [lea, zoe] = ['léa', 'zoé'].map((personne_id) =>
      datacontext.presence_debuts.create({ personne_id }),
    );
    for (const row of [lea!, zoe!]) void enregistrement.savePresence('Arrivée', [row]);
    await kept(2);
    locks.killPages();
    const starting = start();
    const $type = `${namespace}.presence_debuts`;
    server.refuse = () => {
      const { id, personne_id } = server.bundles.at(-1)!.entities[0]!;
      if (personne_id !== 'léa') return undefined;
      const KeyMappings = [{ EntityTypeName: $type, TempValue: id, RealValue: 7 }];
      return Response.json({ Entities: [{ $type, id: 7, personne_id }], KeyMappings, IsRepeated: true });
    };
    await starting;
    await kept(0);
    await vi.waitFor(() => expect(arrivees()).toEqual(['zoé']));
  });

  test('what the server refuses then is told until its user has read it, and what followed from it is not sent', async () => {
    const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
    void enregistrement.savePresence('Léa, « Présent »', [lea]);
    await vi.waitFor(() => expect(server.bundles).toHaveLength(1));
    lea.debut = new Date(2026, 2, 2, 9);
    void enregistrement.savePresence('Léa, heures', [lea]);
    await kept(2);
    locks.killPages();
    const starting = start();
    server.refuse = () => Response.json({ Message: 'Jour verrouillé' }, { status: 400 });
    await starting;
    const told = 'Léa, « Présent » : Jour verrouillé';
    const leftovers = () => TestBed.inject(Leftovers);
    await vi.waitFor(() => expect(leftovers().refus()).toEqual([told]));
    expect(await kept(1)).toMatchObject([{ refus: told, rows: [] }]);
    expect([server.bundles.length, enregistrement.enAttente()]).toEqual([1, 0]);

    // The page may load anew before anybody looks.
    await restart();
    await vi.waitFor(() => expect(leftovers().refus()).toEqual([told]));
    expect([server.bundles.length, enregistrement.enAttente()]).toEqual([0, 0]);
    await leftovers().dropRefus();
    expect(leftovers().refus()).toEqual([]);
    await kept(0);
  });

  test('what the server breaks down at then holds up nothing of the new page', async () => {
    const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
    void enregistrement.savePresence('Arrivée', [lea]);
    await kept(1);
    locks.killPages();
    const ask = vi.spyOn(ConfirmDialog.prototype, 'show');
    const starting = start();
    let isIll = true;
    server.refuse = () => {
      const isOld = server.bundles.at(-1)!.entities[0]!['id'] === lea.id;
      return isIll && isOld ? Response.json({}, { status: 500 }) : undefined;
    };
    await starting;
    await vi.waitFor(() => expect(enregistrement.enAttente()).toBe(1));
    datacontext.allergie.create({ description: 'Noix' });
    expect(await datacontext.save()).toBe(true);
    const depart = datacontext.presence_fins.create({ personne_id: 'léa' });
    expect(await enregistrement.savePresence('Départ', [depart])).toBe(true);
    expect(enregistrement.enAttente()).toBe(1);
    isIll = false;
    await kept(0);
    expect(arrivees()).toEqual(['léa']);
    expect(ask).not.toHaveBeenCalled();
  });

  test('the server is slow to tell what it has already: nobody waits for it', async () => {
    const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
    void enregistrement.savePresence('Arrivée', [lea]);
    await kept(1);
    await restart();
    const answer = Promise.withResolvers<void>();
    server.held = answer.promise;
    await vi.waitFor(() => expect(server.of('presence_debuts')).toHaveLength(1));
    const zoe = datacontext.presence_debuts.create({ personne_id: 'zoé' });
    expect(await enregistrement.savePresence('Arrivée', [zoe])).toBe(true);
    expect(enregistrement.enAttente()).toBe(1);
    answer.resolve();
    await kept(0);
    expect(arrivees().toSorted()).toEqual(['léa', 'zoé']);
  });

  test('what is left of an earlier day names it, and its user can end it', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 1, 17) });
    const [lea, zoe] = ['léa', 'zoé'].map((personne_id) =>
      datacontext.presence_debuts.create({ personne_id }),
    );
    void enregistrement.savePresence('Léa', [lea!]);
    await kept(1);
    vi.setSystemTime(new Date(2026, 2, 2, 7));
    void enregistrement.savePresence('Zoé', [zoe!]);
    await kept(2);
    locks.killPages();
    const starting = start();
    server.refuse = () => Response.json({}, { status: 500 });
    await starting;
    const leftovers = TestBed.inject(Leftovers);
    await vi.waitFor(() => expect(leftovers.gestes()).toEqual(['Léa (1er mars)', 'Zoé']));
    await vi.waitFor(() => expect(server.bundles.length).toBeGreaterThan(5));
    await leftovers.dropAnciens();
    expect(leftovers.gestes()).toEqual(['Zoé']);
    expect(await kept(1)).toMatchObject([{ geste: 'Zoé' }]);
    server.refuse = undefined;
    await kept(0);
    expect(arrivees()).toEqual(['zoé']);
    expect(leftovers.refus()).toEqual([]);
  });

  test('after the session has ended, it waits for the next sign-in', async () => {
    server.lose = undefined;
    server.refuse = () => Response.json({}, { status: 401 });
    const told = vi.spyOn(TestBed.inject(NetworkManager), 'loadingErrorDialog');
    const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
    expect(await enregistrement.savePresence('Arrivée', [lea])).toBe(false);
    expect(told).not.toHaveBeenCalled();
    await kept(1);
    await restart();
    await kept(0);
    expect(arrivees()).toEqual(['léa']);
  });

  test.each([
    ['a user of another house', 'zoe@demo.example', '4', 'AB12CD_7'],
    ['another profile', 'lea@demo.example', '3', 'EF34GH_7'],
  ])('%s neither sends nor loses it', async (_, userName, clientId, module) => {
    sessionStorage.setItem('clientId', '3');
    const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
    void enregistrement.savePresence('Arrivée', [lea]);
    await kept(1);
    sessionStorage.setItem('userName', userName);
    sessionStorage.setItem('clientId', clientId);
    await restart(module);
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect([server.bundles.length, enregistrement.enAttente()]).toEqual([0, 0]);
    await kept(1);
  });

  describe('on a tablet that several people use', () => {
    beforeEach(async () => {
      sessionStorage.setItem('clientId', '3');
      const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
      void enregistrement.savePresence('Arrivée', [lea]);
      await kept(1);
      sessionStorage.setItem('userName', 'zoe@demo.example');
    });
    afterEach(() => {
      sessionStorage.removeItem('clientId');
      sessionStorage.removeItem('personneType');
    });

    test('the colleague who comes next sends it', async () => {
      await restart();
      await kept(0);
      expect(arrivees()).toEqual(['léa']);
    });

    test('what she may not save waits for its owner', async () => {
      locks.killPages();
      const refuse = () => Response.json({ Message: 'Il vous faut un rôle' }, { status: 400 });
      const starting = start();
      server.refuse = refuse;
      await starting;
      await vi.waitFor(() => expect(server.bundles).toHaveLength(1));
      await vi.waitFor(() => expect(enregistrement.enAttente()).toBe(0));
      expect(TestBed.inject(Leftovers).refus()).toEqual([]);
      expect(await kept(1)).toMatchObject([{ geste: 'Arrivée' }]);
      sessionStorage.setItem('userName', 'lea@demo.example');
      await restart();
      await kept(0);
      expect(arrivees()).toEqual(['léa']);
    });

    test('a parent neither sends nor sees it', async () => {
      sessionStorage.setItem('personneType', '1');
      await restart();
      await new Promise((resolve) => setTimeout(resolve, 50));
      expect([server.bundles.length, enregistrement.enAttente()]).toEqual([0, 0]);
      await kept(1);
    });
  });

  test('while it lives, its actions are its own', async () => {
    const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
    void enregistrement.savePresence('Arrivée', [lea]);
    await kept(1);
    await start();
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(server.bundles).toEqual([]);
  });
});

test('a device that can keep nothing says so, and the save arrives all the same', async () => {
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new Error('Full');
  });
  const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
  expect(await enregistrement.savePresence('Arrivée', [lea])).toBe(true);
  await vi.waitFor(() => expect(TestBed.inject(Unsent).isKept()).toBe(false));
  expect(server.bundles).toHaveLength(1);
});

test('the session ends on a device that can keep nothing: what is lost is told', async () => {
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new Error('Full');
  });
  const told = vi.spyOn(TestBed.inject(NetworkManager), 'loadingErrorDialog');
  server.refuse = () => Response.json({}, { status: 401 });
  const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
  expect(await enregistrement.savePresence('Arrivée', [lea])).toBe(false);
  expect(told).toHaveBeenCalled();
  expect(TestBed.inject(Unsent).refus()).toEqual(['Arrivée']);
});

test('without a connection, a full device is told of until it has kept everything', async () => {
  vi.useFakeTimers();
  datacontext.database.isOnline.set(false);
  const keep = vi
    .spyOn(datacontext.presence_debuts, 'saveLocal')
    .mockRejectedValue(new Error('disk is full'));
  await enregistrement.savePresence('Léa', []);
  await vi.advanceTimersByTimeAsync(10_000);
  expect([enregistrement.isLost(), keep.mock.calls.length]).toEqual([true, 2]);
  keep.mockResolvedValue(true);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(enregistrement.isLost()).toBe(false);
});
