/*
 * These tests take the application through work without a connection: download, restart on the
 * copies, changes, restart online and upload. They run against a fake server that records what it
 * was asked and sent, and a fake device whose tables are read with SQL. A test calls the start
 * helper again to stand for a reload; the device and the server outlive it, so what the next start
 * knows must come from them or from browser storage. The helpers build the common starting points,
 * and the tests then compare the rows left on the device, the bundles or statements received, and
 * the messages shown. A start has to come before the message list is read, because it creates that
 * list and its listener.
 */
import { TestBed } from '@angular/core/testing';
import type { Entity } from '#domain/entities/index';
import { roles } from '#domain/rules/roles';
import { house } from '#kit/timing/house';
import { Common } from '../../common/common.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { events } from '../../common/events.ts';
import { Database } from '../database.ts';
import { Datacontext } from '../datacontext.ts';
import { Security } from '../security.ts';
import { TestDevice, TestServer, startApplication } from '../testing.ts';
import { updatedLocalTableNames } from './tables.ts';

/**
 * Both are replaced before a test and kept through its restarts. A test changes their fields
 * midway, such as `refuse`, `failure` or `rows`, to make the next request or write behave
 * differently.
 */
let server: TestServer;
let device: TestDevice;
/** Messages that the user saw. */
let told: string[];

// Some tests put a client id or a profile in the browser's storage. It is emptied before anything
// starts, or the next test would run as that client.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  server = new TestServer();
  // The tests build on these keys: 'a' links the person to her attendance row, and row 5 with code
  // 244 is the one they change. A test that needs other rows replaces the whole table before its
  // first start.
  server.rows = {
    personne: [{ id: 'a', nom: 'Roy', prenom: 'Léa', personne_type_id: -1, statut: 208 }],
    presence_histo: [
      { id: 5, personne_id: 'a', start_time: '2026-03-02T08:00:00', statut: 0, horairecode_id: 244 },
    ],
    bureau_coord: [{ id: 1, nom: 'Les Papillons' }],
  };
  device = new TestDevice();
});
// A test may replace the global `fetch` to cut the network. Left in place, that would make the
// requests of the tests after it fail.
afterEach(() => {
  vi.unstubAllGlobals();
  delete window.device;
});

/**
 * The listener is attached to the `Common` of the application just started, so a restart needs a
 * new one, and messages sent during the start itself are not recorded. It looks up the variable
 * `told` at each message: a test can assign a new empty array and still receive what follows.
 */
async function start(module?: string): Promise<Datacontext> {
  const datacontext = await startApplication(module);
  told = [];
  TestBed.runInInjectionContext(() =>
    TestBed.inject(Common).on(events.tolvanexNotification, ({ message }) => told.push(String(message))),
  );
  return datacontext;
}

/** Downloads, and starts the application again without a connection. */
async function startOffline(): Promise<Datacontext> {
  // The check on `goOffline` makes a failed download show here rather than as a puzzling error
  // later. The datacontext returned is that of the second start, filled from the device.
  const online = await start();
  expect(await online.goOffline()).toBe(true);
  return start();
}

/**
 * Gives the type by row id: 'read' is a copy from the server, 'save' a set of changes that waits
 * to be sent. It queries at each call, so a result taken earlier does not follow later writes. An
 * empty object means that neither copies nor changes are left.
 */
const rows = () =>
  Object.fromEntries(
    device.run(['SELECT id, type FROM data']).rows.map(({ id, type }) => [id, type]),
  ) as Record<string, string>;
/**
 * The mode as the device stores it, which decides how the next start behaves. Throws when the row
 * does not exist yet.
 */
const connection = () => device.run(["SELECT value FROM params WHERE id = 'connection'"]).rows[0]!['value'];
/**
 * Writes the pending changes straight to the device, by the same call that `LocalWork.goOnline`
 * uses before it switches. Tests take it where the messages and checks of `save` are not the
 * subject.
 */
const saved = (datacontext: Datacontext) =>
  datacontext.database.saveAllEntityOfTypes(updatedLocalTableNames, datacontext.manager);

/** The page is online again, and an arrival that it noted without a connection waits on the device. */
async function backWithArrival() {
  // Switches the mode on the database directly, so `LocalWork.goOnline` does not reject the
  // arrival or clear the cache. The arrival is already on the device, and the start that follows
  // finds it there.
  const offline = await startOffline();
  offline.presence_debuts.create({ personne_id: 'a' });
  await saved(offline);
  await offline.database.toggleOnlineMode(true);
  return start();
}

test('a morning without a connection: prepared, worked, started again, sent back once', async () => {
  const offline = await startOffline();
  // The context is not ready in the online sense, yet the offline data is loaded: the two flags
  // are separate, and an offline start sets just the second.
  expect([connection(), offline.isContextReady(), offline.isOfflineLoaded()]).toEqual([
    'offline',
    false,
    true,
  ]);
  // Taken before a read that insists on the server and before another start. The same count
  // further down proves that neither of them sent a request.
  const asked = server.asked.length;
  expect((await offline.personne.getAll({ forceRemote: true })).map(({ nomcomplet }) => nomcomplet)).toEqual([
    'Roy Léa',
  ]);

  // One added row and one modified row, since they travel differently: the first with a temporary
  // key, the second with its original values. Months count from zero, so this is 2 March 2026 at
  // 8:00.
  const arrivee = offline.presence_debuts.create({ personne_id: 'a', debut: new Date(2026, 2, 2, 8) });
  const histo = offline.presence_histo.getLocalById(5)!;
  // Going from 244 to null checks that an emptied value survives storage and is not mistaken for
  // one that was not touched.
  histo.horairecode_id = null;
  histo.end_time = new Date(2026, 2, 2, 16);
  expect(await offline.save()).toBe(true);
  // Tables with changes are now marked as waiting, while `personne`, which nobody touched, remains
  // a plain copy.
  expect([rows()['presence_debuts'], rows()['presence_histo'], rows()['personne']]).toEqual([
    'save',
    'save',
    'read',
  ]);

  // A new cache is filled from the device here. The arrival must keep its temporary id, and both
  // rows must come back as changes, not as unchanged data, or the upload would pass them by.
  const again = await start();
  expect(again.presence_debuts.getAllLocalSync()).toMatchObject([{ id: arrivee.id, personne_id: 'a' }]);
  expect(again.presence_histo.getLocalById(5)).toMatchObject({
    horairecode_id: null,
    end_time: histo.end_time,
  });
  expect(again.manager.getChanges()).toHaveLength(2);
  expect(server.asked).toHaveLength(asked);

  // The broadcast returns before the switch is done. The mode on the device is polled, because a
  // start made too early would still be an offline one.
  TestBed.inject(Common).broadcast(events.goOnline);
  await vi.waitFor(() => expect(connection()).toBe('online'));
  const online = await start();
  expect(await online.database.hasLocalChanges()).toBe(true);
  await online.saveLocalChanges();
  // Both rows leave in one bundle. The original values are those from before the work, 244 and
  // null, although the application was started twice in between: the server needs them to know
  // what was replaced.
  expect(server.bundles).toHaveLength(1);
  expect(server.bundles[0]!.entities).toMatchObject([
    { personne_id: 'a', entityAspect: { entityState: 'Added' } },
    {
      id: 5,
      horairecode_id: null,
      entityAspect: { entityState: 'Modified', originalValuesMap: { horairecode_id: 244, end_time: null } },
    },
  ]);
  // Once the changes are sent, the copies go as well as the waiting sets.
  expect(rows()).toEqual({});
  expect(await online.database.hasLocalChanges()).toBe(false);
}, 20_000); // four starts of the application, on a busy machine

test('work without a connection never begins with the rights of who used the device before', async () => {
  const online = await start();
  // Planted directly in the table, as if left by an earlier user. `leave` stores the parameters of
  // the current user before it switches the mode, so an offline start cannot pick up the old
  // value.
  device.run(["INSERT INTO params (id, value) VALUES ('roles', 'direction')"]);
  expect(await online.goOffline()).toBe(true);
  expect(await online.database.readParams('roles')).toBe('');
});

test('records made after a new start stand beside those that wait', async () => {
  const offline = await startOffline();
  offline.presence_histo.create();
  // Called on the arrivals, yet it keeps the attendance row too: saving on the device is not
  // limited to the table it is asked through.
  expect(await offline.presence_debuts.saveLocal()).toBe(true);
  const again = await start();
  again.presence_histo.create();
  // Temporary ids count up from -999,999. Without a look at the waiting rows, the second start
  // would give out -999,999 again, and two records would share one key.
  expect(again.manager.getChanges('presence_histo').map((row) => row.getProperty!('id'))).toEqual([
    -999_999, -999_998,
  ]);
});

test('an arrival that was deleted without a connection stays so when the application starts again', async () => {
  const day = { personne_id: 'a', installation_id: 1, service_id: null };
  server.rows['presence_debuts'] = [
    { ...day, id: 7, date: '2026-03-02T00:00:00', debut: '2026-03-02T08:00:00' },
  ];
  // Row 5 has the installation and start time of the arrival that gets deleted, so it has to go
  // with it. Row 6 differs in time and status, row 8 in installation, and both must stay.
  server.rows['presence_histo'] = [
    { ...day, id: 5, start_time: '2026-03-02T08:00:00', statut: 0 },
    { ...day, id: 6, start_time: '2026-03-02T00:00:00', statut: 2 },
    { ...day, id: 8, start_time: '2026-03-02T08:00:00', statut: 0, installation_id: 2 },
  ];
  const offline = await startOffline();
  offline.presence_debuts.remove(offline.presence_debuts.getLocalById(7)!);
  await saved(offline);
  const again = await start();
  // The row may be absent or still in the cache with `supprimer` set; either way it must not
  // count.
  const counted = again.presence_histo.getAllLocalSync().filter(({ supprimer }) => !supprimer);
  expect(counted.map(({ id }) => id)).toEqual([6, 8]);
});

test('an upload that was cut off is sent again under the same name', async () => {
  const online = await backWithArrival();
  // The server stored the bundle, but the device could not note it.
  device.failure = new Error('database is locked');
  // The bundle has reached the server by now, but the rows on the device still say that it waits.
  await expect(online.saveLocalChanges()).rejects.toThrow();
  device.failure = undefined;
  await (await start()).saveLocalChanges();
  // The second upload comes from a new start, so the name cannot have been remembered in memory.
  // With the same tag, the server can recognise a bundle that it has already stored.
  const [first, second] = server.bundles.map(({ saveOptions }) => saveOptions.tag);
  expect(second).toBe(first);
  // Two missing tags would be equal as well, so the comparison alone proves nothing.
  expect(first).toBeTruthy();
  expect(rows()).toEqual({});
});

test('a refused upload says why, keeps everything, and leaves nothing that another save would send', async () => {
  const online = await backWithArrival();
  server.refuse = () => Response.json({ Message: 'Feuille verrouillée' }, { status: 403 });
  await expect(online.saveLocalChanges()).rejects.toThrow(
    '[Erreur] Erreur enregistrement: Feuille verrouillée',
  );
  expect(told).toContain('[Erreur] Erreur enregistrement: Feuille verrouillée');
  expect(rows()['presence_debuts']).toBe('save');
  // To be sent, the waiting rows pass through the cache. After a refusal they must be out of it,
  // or an ordinary save would send them a second time.
  expect(online.manager.hasChanges()).toBe(false);
});

test('a row that the server refuses stays on the device; the others are sent', async () => {
  const offline = await startOffline();
  offline.presence_histo.getLocalById(5)!.statut = 2;
  offline.presence_debuts.create({ personne_id: 'a' });
  await saved(offline);
  await offline.database.toggleOnlineMode(true);
  const online = await start();
  const error = {
    ErrorName: 'server',
    EntityTypeName: 'presence_histo:#TolvanexAppWeb',
    KeyValues: [5],
    ErrorMessage: 'Cet enregistrement a été supprimé entre-temps.',
  };
  // Removes itself on the first call, so the first bundle is refused and the one that follows is
  // accepted.
  server.refuse = () => {
    server.refuse = undefined;
    return Response.json({ EntityErrors: [error] }, { status: 403 });
  };
  /** The user reads what was refused, and ticks some of it. */
  type Refusals = { readonly items: readonly { readonly description: string }[] };
  // The dialog closes with nothing ticked, which means that the refused row is to be kept.
  const asked = vi.spyOn(TestBed.inject(Common), 'showUibModal').mockResolvedValue(undefined);
  await online.personne.getAll();
  expect(await online.personsOfLocalChanges()).toBe('Roy Léa');
  await online.saveLocalChanges();
  // First both rows, then the remaining one without row 5. The contents differ, so the tag must
  // differ too: under the same name the second bundle could pass for a repeat of the first.
  expect(server.bundles.map(({ entities }) => entities.length)).toEqual([2, 1]);
  expect(server.bundles[0]!.saveOptions.tag).not.toBe(server.bundles[1]!.saveOptions.tag);
  expect(rows()).toEqual({ presence_histo: 'save' });
  expect((asked.mock.calls[0]![1] as Refusals).items).toMatchObject([
    { description: 'Roy Léa, code du jour : Cet enregistrement a été supprimé entre-temps.' },
  ]);
  server.refuse = () => Response.json({ EntityErrors: [error] }, { status: 403 });
  // Now the user ticks whatever is listed. That gives up the refused row, and it leaves the device
  // although the server has not taken it.
  asked.mockImplementation(async (_, params) => (params as Refusals).items);
  await online.saveLocalChanges();
  expect(rows()).toEqual({});
});

test('a device that cannot write is never taken for one that has', async () => {
  const offline = await startOffline();
  offline.presence_debuts.create({ personne_id: 'a' });
  device.failure = new Error('disk is full');
  // Drops the messages up to here, so that the empty list below shows that the failed save
  // announced nothing.
  told = [];
  await expect(offline.save()).rejects.toThrow('disk is full');
  expect(told).toEqual([]);
  // Going back online writes pending changes first. As that write fails, the mode is not switched
  // and the cache is not cleared: the arrival is still there to be saved later.
  TestBed.inject(Common).broadcast(events.goOnline);
  await vi.waitFor(() => expect(told.join()).toContain('disk is full'));
  expect([connection(), offline.manager.getChanges().length]).toEqual(['offline', 1]);
});

test('a device that cannot be read lets nobody work over the changes that wait there', async () => {
  const offline = await startOffline();
  offline.presence_debuts.create({ personne_id: 'a' });
  await saved(offline);
  const common = TestBed.inject(Common);
  // Listens for the next answer, so it has to be called before the broadcast; a listener added
  // afterwards could miss it.
  const loaded = () =>
    new Promise((resolve) =>
      TestBed.runInInjectionContext(() => common.on(events.localEntityLoaded, resolve)),
    );
  device.isLocked = true;
  let answer = loaded();
  common.broadcast(events.loadOfflineEntity);
  expect(await answer).toEqual({ loaded: false, hasChanges: false });
  expect(told.join()).toContain('database is locked');
  device.isLocked = false;
  // Asks again in the same application, without a restart. The single arrival below shows that
  // loading a second time does not double what the cache already held.
  answer = loaded();
  common.broadcast(events.loadOfflineEntity);
  expect(await answer).toEqual({ loaded: true, hasChanges: true });
  expect(offline.presence_debuts.getAllLocalSync()).toHaveLength(1);
});

test.each([
  ['the device is full', () => (device.failure = new Error('disk is full')), 'disk is full'],
  ['the server fails', () => (server.rows['reglement'] = new Error('Hors service')), 'Hors service'],
  [
    'the network goes',
    () => {
      // The current `fetch` is kept under its own name before the stub takes its place. Calling
      // the global one from inside the stub would make it call itself without end.
      const { fetch } = globalThis;
      const cut = (url: string, init: RequestInit) =>
        url.includes('reglement') ? Promise.reject(new TypeError('Failed to fetch')) : fetch(url, init);
      vi.stubGlobal('fetch', cut);
    },
    'a échoué',
  ],
])('a download ends where %s, and the application goes on online as it was', async (_, fail, reason) => {
  server.settings = { executeQuery: { nbTryBeforeMessage: 1 } };
  // Leaves a complete set of copies on the device, so the download that fails has older ones to
  // replace. `leave` deletes those before it fetches anything.
  await (await startOffline()).database.toggleOnlineMode(true);
  const online = await start();
  const [lea] = await online.personne.getAll();
  fail();
  expect(await online.goOffline()).toBe(false);
  expect(told.join()).toContain(reason);
  // The device has to work again before the next line, which reads the mode from it.
  device.failure = undefined;
  expect([connection(), online.database.isOnline()]).toEqual(['online', true]);
  // What it has left there is half of this morning's and half of now.
  expect(online.database.canReturn()).toBe(false);
  // The same object, not just an equal one: a failed download neither clears nor reloads the cache
  // that the open screens use.
  expect(online.personne.getLocalById('a')).toBe(lea);
  expect((await start()).isContextReady()).toBe(true);
});

test('a colleague who chooses for her own device meanwhile takes no children off this one', async () => {
  // For example, `line(1, true)` is installation 100, chosen for copying.
  const line = (id: number, copy_local: boolean) => ({ id, installation_id: id * 100, copy_local });
  server.rows['offline_param_installation'] = [line(1, true), line(2, false)];
  const online = await start();
  // Loads the user's choice, installation 100, into the cache before the server's lines change.
  // That is the choice `copy` takes and defends.
  await online.offline_param.get();
  // She has begun anew, and has taken the other installation.
  server.rows['offline_param_installation'] = [line(1, false), line(2, true)];
  let copies = 0;
  const copied = vi.spyOn(Database.prototype, 'saveCopy').mockImplementation(async (id) => {
    // The second time nobody comes in between.
    if (id === 'personne' && ++copies === 2) server.rows['offline_param_installation'] = [line(1, true)];
  });
  expect(await online.goOffline()).toBe(true);
  copied.mockRestore();
  expect(copies).toBe(2);
  // The check before the first download finds 100 missing and saves it again: one bundle. The
  // check after it still finds the server's line empty: a second bundle and another download.
  // After that one the choice holds, so two downloads and two bundles in total.
  expect(server.bundles.flatMap(({ entities }) => entities)).toMatchObject([
    { installation_id: 100, copy_local: true },
    { installation_id: 100, copy_local: true },
  ]);
});

// The columns are the button, the answer the dialog gives for it, whether the device goes offline,
// and how many bundles the server receives.
test.each([
  ['Annuler', 'cancel', false, 0],
  ['Effacer', 'other', true, 0],
  ['Mettre à jour', 'ok', true, 1],
] as const)(
  "before a download, changes that wait are the user's to decide: %s",
  async (_, answer, goes, bundles) => {
    const online = await backWithArrival();
    vi.spyOn(TestBed.inject(ConfirmDialog), 'show').mockResolvedValue(answer);
    expect(await online.goOffline()).toBe(goes);
    expect(server.bundles).toHaveLength(bundles);
    // After a download the fresh copy stands where the waiting set was. After 'cancel' nothing has
    // been deleted or copied, and the set still waits.
    expect(rows()['presence_debuts']).toBe(goes ? 'read' : 'save');
  },
);

test('the network goes again on the way back online: the copies serve once more, with what was noted', async () => {
  server.settings = { executeQuery: { nbTryBeforeMessage: 1 } };
  const offline = await startOffline();
  offline.presence_debuts.create({ personne_id: 'a' });
  await saved(offline);
  TestBed.inject(Common).broadcast(events.goOnline);
  await vi.waitFor(() => expect(connection()).toBe('online'));
  const online = await start();
  const asked = vi.spyOn(TestBed.inject(ConfirmDialog), 'show').mockResolvedValue('other2');
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  // Not awaited: the read cannot be counted on to settle while the application leaves for offline
  // mode. The stored mode tells when the switch is done.
  void online.personne.getAll({ forceRemote: true });
  await vi.waitFor(() => expect(connection()).toBe('offline'));
  expect(asked).toHaveBeenCalledWith(expect.objectContaining({ other2Label: 'Mode hors-connexion' }));
  expect((await start()).presence_debuts.getAllLocalSync()).toHaveLength(1);
});

test('copies end once a screen has the data of the server; while an arrival waits to be sent, they stay', async () => {
  const offline = await startOffline();
  await offline.database.toggleOnlineMode(true);
  const online = await start();
  const { user } = TestBed.inject(Security);
  user.update((user) => ({ ...user, roles: [roles.presence] }));
  // Called as from a screen other than attendance. The copies are of today and the user has an
  // attendance role, so `servesAttendance` holds them back; the call with `true` below skips that
  // check.
  await online.endCopies();
  // Who takes attendance would see no children where the network goes before she opens it.
  expect([online.database.canReturn(), rows()['personne']]).toEqual([true, 'read']);
  await online.endCopies(true);
  expect([online.database.canReturn(), rows()]).toEqual([false, {}]);

  const again = await backWithArrival();
  // This time an arrival waits. `endCopies` leaves the copies alone as long as the device has a
  // waiting set without a problem; sending it then clears both.
  await again.endCopies();
  expect([again.database.canReturn(), rows()]).toEqual([
    true,
    expect.objectContaining({ personne: 'read', presence_debuts: 'save' }),
  ]);
  await again.saveLocalChanges();
  expect([again.database.canReturn(), rows()]).toEqual([false, {}]);
});

test('what the sign-out has left behind goes at the next start, but no copies that another tab is making', async () => {
  const offline = await startOffline();
  await offline.database.toggleOnlineMode(true);
  device.run(["UPDATE params SET value = '' WHERE id = 'copiedAt'"]);
  const next = await start('AB12CD_9');
  await next.endCopies();
  expect(rows()).toEqual({});
  const saveCopy = vi.spyOn(Database.prototype, 'saveCopy');
  const leaving = next.goOffline();
  // Waits until the download is well under way, so the other tab comes in the middle of it, while
  // the lock is held and the stored mode is still online.
  await vi.waitFor(() => expect(saveCopy.mock.settledResults.length).toBeGreaterThan(2));
  // Has to wait for the lock. When it gets it, the first tab has switched to offline, and the
  // check inside the lock ends it before anything is deleted.
  await (await start('AB12CD_9')).endCopies();
  expect(await leaving).toBe(true);
  // As many rows as were written: no copy was lost to the other tab.
  expect(Object.keys(rows())).toHaveLength(saveCopy.mock.calls.length);
});

test('nobody works with the copies of a colleague', async () => {
  sessionStorage.setItem('clientId', '3');
  const offline = await startOffline();
  await offline.database.toggleOnlineMode(true);
  const { database } = await start('AB12CD_8');
  expect(database.canReturn()).toBe(false);
  // Forces the offline mode although `canReturn` refuses it, to show that loading makes its own
  // check of whose copies these are.
  await database.toggleOnlineMode(false);
  // Set up by hand instead of with the helper, because the listener must be attached before
  // loading is asked for.
  const common = TestBed.resetTestingModule().inject(Common);
  const answer = new Promise((resolve) =>
    TestBed.runInInjectionContext(() => common.on(events.localEntityLoaded, resolve)),
  );
  const datacontext = TestBed.inject(Datacontext);
  await datacontext.opened;
  await vi.waitFor(() => expect(datacontext.database.isOnline()).toBe(false));
  common.broadcast(events.loadOfflineEntity);
  expect(await answer).toEqual({ loaded: false, hasChanges: false });
});

test('changes of another version stay on the device when the others are sent', async () => {
  const offline = await startOffline();
  offline.presence_debuts.create({ personne_id: 'a' });
  offline.presence_fins.create({ personne_id: 'a' });
  await saved(offline);
  // The version is part of the stored text. Rewriting it makes this one set look as if written by
  // another version, while the arrivals remain readable.
  device.run(["UPDATE data SET value = replace(value, '2.1.0', '2.0.0') WHERE id = 'presence_fins'"]);
  await offline.database.toggleOnlineMode(true);
  const online = await start();
  await online.saveLocalChanges();
  expect(server.bundles[0]!.entities).toHaveLength(1);
  expect(rows()).toEqual({ presence_fins: 'save' });
  expect(told.join()).toContain("restent sur l'appareil");
});

test('changes of one profile never reach another', async () => {
  const online = await backWithArrival();
  // Changed under a running application, without a restart, so the four calls below must each go
  // by the profile of the moment.
  sessionStorage.setItem('module', 'autre profil');
  expect(await online.database.hasLocalChanges()).toBe(false);
  await online.saveLocalChanges();
  await online.saveLocalChangesToServer();
  await online.database.cancelLocalChanges();
  expect([server.bundles, server.posted]).toEqual([[], []]);
  // The copies for reading are gone, but the waiting set of the first profile is untouched, even
  // by the call that cancels local changes.
  expect(rows()).toEqual({ presence_debuts: 'save' });
});

test('on a tablet that several people use, a colleague sends what the first one could not', async () => {
  sessionStorage.setItem('clientId', '3');
  const offline = await startOffline();
  offline.presence_debuts.create({ personne_id: 'a' });
  // Unlike the arrival, this row belongs to the person who made it. A colleague's upload must
  // leave it on the device, and must not count it among her own waiting changes.
  offline.user_option.base.create({ id: 'a' });
  await saved(offline);
  await offline.database.toggleOnlineMode(true);
  const colleague = await start('AB12CD_8');
  expect(await colleague.database.hasLocalChanges()).toBe(true);
  await colleague.saveLocalChanges();
  expect(server.bundles.map(({ entities }) => entities)).toMatchObject([[{ personne_id: 'a' }]]);
  expect(rows()).toEqual({ user_option: 'save' });
  expect([await colleague.database.hasLocalChanges(), told]).toEqual([false, []]);
});

test('who goes to work without a connection neither sees nor loses the changes of another client', async () => {
  sessionStorage.setItem('clientId', '3');
  const offline = await startOffline();
  offline.presence_debuts.create({ personne_id: 'a' });
  await saved(offline);
  await offline.database.toggleOnlineMode(true);
  sessionStorage.setItem('clientId', '4');
  const other = await start('AB12CD_9');
  const asked = vi.spyOn(TestBed.inject(ConfirmDialog), 'show');
  expect(await other.goOffline()).toBe(true);
  // `sendWaiting` asks about the user's own sets; those of another client are set aside without a
  // question.
  expect(asked).not.toHaveBeenCalled();
  other.presence_debuts.create({ personne_id: 'b' });
  await saved(other);
  await other.database.toggleOnlineMode(true);
  await other.saveLocalChanges();
  sessionStorage.setItem('clientId', '3');
  await (await start()).saveLocalChanges();
  const arrivals = server.bundles.map(({ entities }) => entities.map((row) => row['personne_id']));
  // Client 4 sends 'b' first and nothing of client 3. The arrival 'a' was not overwritten by the
  // second download or by a set of the same table, and leaves when client 3 is back.
  expect(arrivals).toEqual([['b'], ['a']]);
  expect(rows()).toEqual({});
}, 20_000);

test('what the server refuses stands beside the changes of another profile', async () => {
  const offline = await startOffline();
  offline.presence_histo.getLocalById(5)!.statut = 2;
  offline.presence_debuts.create({ personne_id: 'a' });
  await saved(offline);
  const set = "FROM data WHERE id = 'presence_histo'";
  // Clones the waiting set under a second id, then gives the first one to another profile. The
  // plain id is thus taken by somebody else when the refused row has to be stored.
  device.run([`INSERT INTO data SELECT 'presence_histo 1', display, value, type, load ${set}`]);
  device.run(["UPDATE data SET value = replace(value, 'AB12CD_7', 'autre') WHERE id = 'presence_histo'"]);
  await offline.database.toggleOnlineMode(true);
  const online = await start();
  server.refuse = () => {
    server.refuse = undefined;
    const error = { EntityTypeName: 'presence_histo:#TolvanexAppWeb', KeyValues: [5], ErrorMessage: 'Non' };
    return Response.json({ EntityErrors: [error] }, { status: 403 });
  };
  vi.spyOn(TestBed.inject(Common), 'showUibModal').mockResolvedValue(undefined);
  await online.saveLocalChanges();
  const { rows: sets } = device.run(["SELECT value FROM data WHERE type = 'save' ORDER BY id"]);
  // In order of id, the other profile's set still has the plain name, and the refused one stands
  // behind it.
  expect(sets.map(({ value }) => /AB12CD_7|autre/.exec(String(value))?.[0])).toEqual(['autre', 'AB12CD_7']);
});

test('a change that the device cannot keep is not taken for saved', async () => {
  const offline = await startOffline();
  // The name can be changed in the cache, but it is not among the data that the device keeps as
  // changes. `save` has to return false rather than drop the change in silence.
  offline.personne.getLocalById('a')!.nom = 'Cyr';
  expect(await offline.save()).toBe(false);
  expect(told.at(-1)).toContain('demande une connexion');
});

test('changes of another version are never written over', async () => {
  const offline = await startOffline();
  offline.presence_debuts.create({ personne_id: 'avant' });
  await saved(offline);
  device.run(["UPDATE data SET value = replace(value, '2.1.0', '2.0.0')  WHERE type = 'save'"]);
  const later = await start();
  later.presence_debuts.create({ personne_id: 'après' });
  await saved(later);
  const { rows: sets } = device.run(["SELECT value FROM data WHERE type = 'save' ORDER BY id"]);
  // Both sets are there. The id of the new one sorts before that of the older one, which is kept
  // although this version does not read it.
  expect(sets.map(({ value }) => /avant|après/.exec(String(value))?.[0])).toEqual(['après', 'avant']);
});

test('copies of another version are left out at the start, and it says so', async () => {
  await startOffline();
  device.run(["UPDATE data SET value = replace(value, '2.1.0', '2.0.0') WHERE id = 'bureau_coord'"]);
  const offline = await start();
  expect(offline.bureau_coord.getAllLocalSync()).toEqual([]);
  expect(offline.personne.getAllLocalSync()).toHaveLength(1);
});

test('without a readable copy nobody sees an empty list, and the way back online is open', async () => {
  await startOffline();
  device.run(["UPDATE data SET value = replace(value, '2.1.0', '2.0.0')"]);
  const common = TestBed.resetTestingModule().inject(Common);
  const answer = new Promise((resolve) =>
    TestBed.runInInjectionContext(() => common.on(events.localEntityLoaded, resolve)),
  );
  const { opened, database } = TestBed.inject(Datacontext);
  await opened;
  await vi.waitFor(() => expect(database.isOnline()).toBe(false));
  // Nothing could be loaded, so the answer is false even though the device does contain rows. An
  // empty cache has no changes to save first, which is why going back online below can succeed.
  common.broadcast(events.loadOfflineEntity);
  expect(await answer).toEqual({ loaded: false, hasChanges: false });
  common.broadcast(events.goOnline);
  await vi.waitFor(() => expect(connection()).toBe('online'));
});

test('cancelling goes back to what the device keeps', async () => {
  const offline = await startOffline();
  const histo = offline.presence_histo.getLocalById(5)!;
  histo.horairecode_id = null;
  offline.presence_debuts.create({ personne_id: 'a' });
  await saved(offline);
  // From here on nothing is saved: the device has null and one arrival, the cache has 240 and two.
  // Cancelling must return to the former, not to the server's 244.
  histo.horairecode_id = 240;
  offline.presence_debuts.create({ personne_id: 'a' });
  await offline.database.cancelAllEntityOfTypes(updatedLocalTableNames, offline.manager);
  expect(histo.horairecode_id).toBeNull();
  expect(offline.presence_debuts.getAllLocalSync()).toHaveLength(1);
  // Undoes the work completely: an arrival that the server never had is removed, and the code is
  // back at its original 244.
  offline.presence_debuts.remove(offline.presence_debuts.getAllLocalSync()[0]!);
  histo.horairecode_id = 244;
  await saved(offline);
  expect(offline.presence_debuts.getAllLocalSync()).toEqual([]);
});

test('visit reports leave as statements, in which every value is a text of its own', async () => {
  server.rows['rapport_visite_resultat_detail'] = [
    { id: 7, text_value: 'Oui', note: 'À revoir', detail_ordre: 2 },
    { id: 8, text_value: 'Non' },
    { id: 9, text_value: 'Oui' },
  ];
  const offline = await startOffline();
  const { manager } = offline;
  // Row 9 is left alone and must produce no statement; 7 is changed and 8 deleted.
  const [first, second] = [7, 8].map((id) => manager.getEntityByKey('rapport_visite_resultat_detail', id)!);
  // The text holds a quote and a backslash, the two characters that could end or alter an SQL
  // string. Each is doubled in the statement; the expected value below shows four backslashes
  // because the TypeScript literal doubles them again.
  Object.assign(first!, { text_value: "L'enfant \\", note: null });
  second!.entityAspect.setDeleted();
  offline.presence_debuts.create({ personne_id: 'a', debut: new Date(2026, 2, 5, 9, 30) });
  offline.documents.createDocumentSauvegarde(1, { id: 'u' }, 'é');
  await saved(offline);
  await offline.database.toggleOnlineMode(true);

  const online = await start();
  // The first attempt is refused and the documents still wait, so the second one sends the same
  // work in full.
  server.refuse = () => Response.json({ Message: 'Hors service' }, { status: 400 });
  await expect(online.saveLocalChangesToServer()).rejects.toThrow('Hors service');
  expect(rows()['documents']).toBe('save');
  server.refuse = undefined;
  await online.saveLocalChangesToServer();
  const { path, body } = server.posted.at(-1)!;
  expect(path).toBe('/api/inspection/save');
  const { statements } = body as { statements: string[] };
  // The update names just the two changed columns, without `detail_ordre`, and null is written as
  // a keyword, not as a quoted text.
  expect(statements.slice(0, 3)).toEqual([
    "UPDATE rapport_visite_resultat_detail SET text_value = 'L''enfant \\\\', note = NULL WHERE id = '7';",
    "DELETE FROM rapport_visite_resultat_detail WHERE id = '8';",
    "INSERT INTO presence_debuts (personne_id, debut) VALUES ('a', '2026-03-05 09:30:00');",
  ]);
  expect(statements[3]).toMatch(/^INSERT INTO documents \(id, .*'sauvegarde.txt'/);
  expect(rows()).toEqual({});
});

test('what left with the visits, and got no answer, leaves from attendance under the same name', async () => {
  const online = await backWithArrival();
  server.refuse = () => Response.json(null, { status: 400 });
  await expect(online.saveLocalChangesToServer()).rejects.toThrow();
  // The server has them, and knows them again.
  server.refuse = () => Response.json({ Entities: [], KeyMappings: [], Errors: null });
  // The same waiting changes now leave by the other route. Its tag must match the one posted
  // before, or the server would store the arrival twice. The empty answer is enough for the device
  // to be cleared.
  await online.saveLocalChanges();
  expect(rows()).toEqual({});
  const { tag } = server.posted.at(-1)!.body as { tag: string };
  expect(tag).toBeTruthy();
  expect(server.bundles.at(-1)!.saveOptions.tag).toBe(tag);
});

test('an arrival that leaves with the visits has the hour of the house, on a device in another zone', async () => {
  const offline = await startOffline();
  offline.presence_debuts.create({ date: new Date(2026, 2, 5), debut: new Date('2026-03-05T14:30Z') });
  await saved(offline);
  await offline.database.toggleOnlineMode(true);
  // Halifax is four hours behind UTC on 5 March, before summer time begins, so 14:30Z becomes
  // 10:30. The plain day stays 5 March at midnight and is not shifted.
  house.zone = 'America/Halifax';
  await (await start()).saveLocalChangesToServer();
  // `house` is shared by the tests of this file, so the zone is put back before the expectation,
  // which may throw.
  house.zone = '';
  expect((server.posted.at(-1)!.body as { statements: string[] }).statements).toEqual([
    "INSERT INTO presence_debuts (date, debut) VALUES ('2026-03-05 00:00:00', '2026-03-05 10:30:00');",
  ]);
});

test('a time that is replaced without a connection is named as the server told it', async () => {
  server.rows['presence_histo'] = [{ id: 5, date_load: '2026-03-05T08:00:00' }];
  const offline = await startOffline();
  offline.presence_histo.getLocalById(5)!.date_load = new Date('2026-03-05T14:30Z');
  await saved(offline);
  await offline.database.toggleOnlineMode(true);
  await (await start()).saveLocalChangesToServer();
  const { former } = server.posted.at(-1)!.body as { former: string[] };
  // The former value goes out as the server's own text, 08:00 without a zone. Had it been rebuilt
  // from a date, it could differ from what the server stored and no longer match.
  expect(former.map((one) => JSON.parse(one))).toEqual([{ date_load: '2026-03-05T08:00:00' }]);
});

test('one refused answer holds up no other of the visit', async () => {
  server.rows['rapport_visite_resultat_detail'] = [{ id: 7 }, { id: 8 }];
  const offline = await startOffline();
  for (const id of [7, 8])
    offline.manager.getEntityByKey('rapport_visite_resultat_detail', id)!.setProperty!('text_value', 'Oui');
  await saved(offline);
  await offline.database.toggleOnlineMode(true);
  const online = await start();
  const EntityTypeName = 'rapport_visite_resultat_detail:#TolvanexAppWeb';
  const refusal = { EntityErrors: [{ EntityTypeName, KeyValues: [7], ErrorMessage: 'Rapport signé' }] };
  // Refuses as long as fewer than two bundles have been recorded. A refused bundle is recorded
  // too, so the second one, without row 7, gets through.
  server.refuse = () => (server.bundles.length < 2 ? Response.json(refusal, { status: 403 }) : undefined);
  const asked = vi.spyOn(TestBed.inject(Common), 'showUibModal').mockResolvedValue(undefined);
  await online.saveLocalChangesToServer();
  expect(server.bundles.at(-1)!.entities).toMatchObject([{ id: 8, text_value: 'Oui' }]);
  // The array given to `stringify` keeps just the properties named in it, which leaves the
  // descriptions of the listed items.
  expect(JSON.stringify(asked.mock.calls[0]![1], ['items', 'description'])).toContain('Rapport signé');
  expect(rows()).toEqual({ rapport_visite_resultat_detail: 'save' });
});

test('after a visit without a connection, the question names the home daycare and not who wrote the report', async () => {
  server.rows['milieu_familial'] = [{ id: 'm', nom: 'Les Lutins' }];
  const offline = await startOffline();
  const modele = { id: 1, description: 'Visite', rapport_visite_detail: [] } as unknown;
  const rapport = offline.rapport_visite.create(modele as Entity<'rapport_visite'>, { mf_id: 'm' });
  // The author is set to a known person on purpose: with both names loaded below, the question
  // could pick the wrong one.
  rapport.personne_id = 'a';
  await saved(offline);
  await offline.database.toggleOnlineMode(true);
  const online = await start();
  await Promise.all([online.personne.getAll(), online.milieu_familial.getAllStatus()]);
  expect(await online.personsOfLocalChanges()).toBe('Les Lutins');
});

test('the support staff get a copy, and the user learns whether it arrived', async () => {
  const offline = await startOffline();
  offline.presence_debuts.create({ personne_id: 'a' });
  await saved(offline);
  // Sent while the application is still in offline mode. It is a trace for support and not an
  // upload, so the arrival keeps waiting on the device, whether or not the trace gets through.
  await offline.saveLocalChangesToServerNew();
  expect(server.posted.at(-1)).toMatchObject({ path: '/api/inspection/trace', body: { traceOnly: true } });
  expect(told.at(-1)).toContain('ont été envoyées à Tolvanex');
  server.refuse = () => Response.json(null, { status: 400 });
  await offline.saveLocalChangesToServerNew();
  expect(told.at(-1)).toContain("L'envoi à Tolvanex a échoué");
  expect(rows()['presence_debuts']).toBe('save');
});
