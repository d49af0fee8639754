/*
 * Drives `Direct` through a fake hub and checks what reaches the cache, the cards and the notices.
 * `beforeEach` starts the application against a test server and captures the two callbacks that
 * `Direct` hands over: `connect` for a connection that starts, `tell` for an envelope that
 * arrives. Tests usually send messages with `hear`, which also waits for the consequences.
 * `lastId` rises across the tests, as the numbering of a server would.
 */
import { EnvironmentInjector, Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Common } from '../../../common/common.ts';
import { events } from '../../../common/events.ts';
import type { Datacontext } from '../../../services/datacontext.ts';
import { Hubs } from '../../../services/hubs.ts';
import { Security } from '../../../services/security.ts';
import { TestServer, startApplication } from '../../../services/testing.ts';
import { Direct } from './direct.ts';
import { Jour } from './jour.ts';

let server: TestServer;
let datacontext: Datacontext;
let direct: Direct;
/**
 * The start callback given to `Hubs.open`; calling it again plays a reconnection.
 */
let connect: () => unknown;
let tell: (envelope: object) => void;
/**
 * Records what the device asks of the hub.
 */
const invoke = vi.fn();

/**
 * The `fr-CA` locale writes `YYYY-MM-DD` in local time, whereas `toISOString` could give the
 * neighbouring day.
 */
const day = new Date().toLocaleDateString('fr-CA');
/**
 * Has no zone, so it is read as local time.
 */
const at = (time: string) => `${day}T${time}:00`;
const lea = { personne_id: 'lea', installation_id: 1, service_id: null, date: at('00:00') };
const message = (kind: number, Entity: object) => ({
  presence_refresh_message_type_id: kind,
  json_data: JSON.stringify({ Entity }),
});
let lastId = 0;
/** What the hub tells arrives, and whatever it sets off has happened. */
const hear = async (...listPresenceRefreshMessages: object[]) => {
  tell({ lastPresenceRefreshId: ++lastId, listPresenceRefreshMessages });
  // `tell` returns before the work it starts has finished; a real pause lets the requests to the
  // test server settle.
  await new Promise((resolve) => setTimeout(resolve, 20));
};
const arrivals = () => datacontext.presence_debuts.getAllLocalSync().map(({ id }) => id);

// The order matters: persons must be on the server before they are loaded into the cache, and the
// fake hub must be in place before `Direct` is created, because that is when it subscribes.
beforeEach(async () => {
  server = new TestServer();
  server.rows['personne'] = [{ id: 'lea', personne_type_id: -1 }];
  datacontext = await startApplication();
  await datacontext.personne.getAll();
  vi.spyOn(TestBed.inject(Security), 'getInstallationId').mockReturnValue(1);
  const hub = {
    on: (_: string, heard: typeof tell) => (tell = heard),
    invoke,
    start: vi.fn(),
    stop: vi.fn(),
  };
  vi.spyOn(TestBed.inject(Hubs), 'open').mockImplementation((_, onStart) => {
    connect = onStart;
    return hub as never;
  });
  const parent = TestBed.inject(EnvironmentInjector);
  // A child injector gives each test its own `Direct` and `Jour`, so no state carries over between
  // tests.
  direct = Injector.create({ parent, providers: [Direct, Jour] }).get(Direct);
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

// The second message concerns a person the cache doesn't know, and must leave neither a row nor a
// moving card.
test('an arrival of another device joins the day, and nothing of it is ever sent', async () => {
  await hear(
    message(1, { id: 5, ...lea, debut: at('08:15') }),
    message(1, { id: 6, personne_id: 'unknown' }),
  );
  expect(datacontext.presence_debuts.getAllLocalSync()).toMatchObject([
    { id: 5, debut: new Date(at('08:15')) },
  ]);
  expect([...direct.refreshing()]).toEqual(['lea']);
  // Received rows must not count as local changes, or the next save would send them back.
  expect(datacontext.manager.hasChanges()).toBe(false);
});

test('a child whose file was made since the screen opened gets her card when she arrives', async () => {
  const refresh = vi.spyOn(TestBed.inject(Common), 'broadcast');
  // Replaces the rows after the cache was filled, so the device has no record of this child yet.
  server.rows['personne'] = [{ id: 'zoe', personne_type_id: -1 }];
  await hear(
    message(1, { ...lea, id: 5, personne_id: 'zoe' }),
    message(1, { ...lea, id: 6, personne_id: 'zoe' }),
  );
  // Two arrivals of the same unknown child ask for one refresh, not two.
  expect(refresh.mock.calls.filter(([event]) => event === events.refresh)).toHaveLength(1);
});

// 72 is a changed `jour`. Two of them in one envelope lead to one load; the mock lets the first
// load succeed and the second fail.
test('a day that has become another one is loaded anew, once, and covers the cards only where that fails', async () => {
  const load = vi
    .spyOn(Jour.prototype, 'loadBehind')
    .mockResolvedValueOnce()
    .mockRejectedValueOnce('silence');
  const refresh = vi.spyOn(TestBed.inject(Common), 'broadcast');
  await hear(message(72, { id: 0 }), message(72, { id: 0 }));
  expect([load.mock.calls.length, refresh.mock.calls]).toEqual([1, []]);
  // This load is rejected, so the full refresh has to step in.
  await hear(message(72, { id: 0 }));
  expect([load.mock.calls.length, refresh.mock.calls]).toEqual([2, [[events.refresh]]]);
});

test('a child received without a connection gets her card once that is sent, although her file was closed meanwhile', async () => {
  const refresh = vi.spyOn(TestBed.inject(Common), 'broadcast');
  // Only the server knows her; the cache was filled before.
  server.rows['personne'] = [{ id: 'zoe', personne_type_id: -1 }];
  const arrival = { id: 5, personne_id: 'zoe', installation_id: 1, service_id: null };
  // The page that sends what an earlier one has left behind knows the arrival before the hub tells it.
  datacontext.presence_debuts.receive(arrival);
  await hear(message(1, arrival));
  expect(refresh.mock.calls.filter(([event]) => event === events.refresh)).toHaveLength(1);
});

test('a child of another installation who is brought here gets her card at once, also on the next day', async () => {
  // Stands for a child who is known here but has no card.
  const hasCard = vi.spyOn(Jour.prototype, 'hasCard').mockReturnValue(false);
  const refresh = vi.spyOn(TestBed.inject(Common), 'broadcast');
  const refreshes = () => refresh.mock.calls.filter(([event]) => event === events.refresh).length;
  // An arrival elsewhere gives no reason for a card on this screen.
  await hear(message(1, { ...lea, id: 5, installation_id: 2 }));
  expect(refreshes()).toBe(0);
  await hear(message(1, { ...lea, id: 6 }));
  expect(refreshes()).toBe(1);
  // A load gives her a card and the next day she has none again. The refresh asked for earlier
  // must not keep a new one from being made.
  await direct.during(async () => void hasCard.mockReturnValue(true));
  hasCard.mockReturnValue(false);
  await hear(message(1, { ...lea, id: 7 }));
  expect(refreshes()).toBe(2);
});

// The id is already in the cache when the message returns, so there must be no second row and no
// moving card.
test('what this device has saved itself comes back without a trace', async () => {
  const arrival = datacontext.presence_debuts.create({ personne_id: 'lea', installation_id: 1 });
  await datacontext.save();
  await hear(message(1, { id: arrival.id, personne_id: 'lea', installation_id: 1 }));
  expect(arrivals()).toEqual([arrival.id]);
  expect(direct.refreshing().size).toBe(0);
});

// The last column is the number of children whose card should move.
test.each([
  ['another installation', { installation_id: 2 }, 0],
  ['a period of the school day that is not on the screen', { service_id: 3 }, 1],
])('cards do not move for %s', async (_, values, moving) => {
  await hear(message(1, { id: 5, ...lea, ...values }));
  // Only schools have periods.
  expect(direct.refreshing().size).toBe(moving);
});

// Row 5 ends at 08:00, although that is the earlier time, because its message came later. Row 6 is
// added and deleted within one envelope and must be gone.
test('changes are taken in the order of the server, the last one of a row deleted too', async () => {
  await hear(
    message(1, { id: 5, ...lea, debut: at('08:15') }),
    message(2, { id: 5, ...lea, debut: at('08:00') }),
    message(1, { id: 6, ...lea }),
    message(3, { id: 6, ...lea }),
  );
  expect(datacontext.presence_debuts.getAllLocalSync()).toMatchObject([
    { id: 5, debut: new Date(at('08:00')) },
  ]);
});

test('a screen that opens hears of an arrival that was taken back: the next tap on the child counts', async () => {
  await hear(
    message(1, { id: 5, ...lea, debut: at('08:15') }),
    message(3, { id: 5, ...lea, debut: at('08:15') }),
  );
  // With the only arrival withdrawn there is no last punch, hence an infinite distance.
  expect(direct.sinceLastPunch({ id: 'lea' } as never)).toBe(Infinity);
  expect(direct.refreshing().size).toBe(0);
  await hear(message(1, { id: 6, ...lea, debut: at('08:20') }));
  // Less than a second, whatever the hour of the test, so the distance can't be counted from the
  // 08:20 in the row.
  expect(direct.sinceLastPunch({ id: 'lea' } as never)).toBeLessThan(1000);
});

// The hub tells of the `horaire` row, here number 5, while the attendance record with `horaire_id`
// 5 has to be fetched from the server.
test('a day code of another device brings the record that the server made, and no other', async () => {
  server.rows['presence_histo'] = [
    { id: 9, personne_id: 'lea', start_time: at('00:00'), horaire_id: 5, statut: 2 },
  ];
  await hear(message(21, { id: 5, ...lea, start_time: at('00:00') }));
  expect(datacontext.presence_histo.getAllLocalSync()).toMatchObject([{ id: 9, horaire_id: 5 }]);
  // The server has dropped the record as well, so the deletion must clear it from the cache.
  server.rows['presence_histo'] = [];
  await hear(message(23, { id: 5, ...lea }));
  expect(datacontext.presence_histo.getAllLocalSync()).toEqual([]);
  expect(datacontext.manager.hasChanges()).toBe(false);
});

test('of a child who arrives in another installation the record comes, by which nobody awaits her here', async () => {
  const record = { id: 9, personne_id: 'lea', start_time: at('08:15'), installation_id: 2, statut: 0 };
  server.rows['presence_histo'] = [record];
  await hear(message(1, { ...lea, id: 5, installation_id: 2 }));
  // Polls, because the record comes by a request of its own that may outlast the pause in `hear`.
  await vi.waitFor(() => expect(datacontext.presence_histo.getAllLocalSync()).toMatchObject([{ id: 9 }]));
});

test('changes wait while the day is loaded, and while a save is on its way', async () => {
  // Keeps the load open until the test resolves it, so that a message can arrive in between.
  const load = Promise.withResolvers<void>();
  const loaded = direct.during(() => load.promise);
  await hear(message(1, { id: 5, ...lea }));
  expect(arrivals()).toEqual([]);
  load.resolve();
  await loaded;
  await vi.waitFor(() => expect(arrivals()).toEqual([5]));

  // Gives the save something to send; the save then holds back the next message.
  datacontext.presence_fins.create({ personne_id: 'lea' });
  const saved = datacontext.save();
  await Promise.resolve();
  // Calls `tell` directly, since the pause in `hear` would give the save time to finish.
  tell({ lastPresenceRefreshId: ++lastId, listPresenceRefreshMessages: [message(1, { id: 6, ...lea })] });
  await Promise.resolve();
  expect(arrivals()).toEqual([5]);
  await saved;
  expect(arrivals()).toEqual([5, 6]);
});

// Before anything is heard the device asks from -1, afterwards from the id of the last envelope.
// An envelope without messages moves that id too.
test('after a cut the device asks for what came later', async () => {
  await connect();
  await hear();
  await connect();
  expect(invoke.mock.calls.map(([, id]) => id)).toEqual([-1, lastId]);
});

// 51 adds a notice and passes its row on; 53 deletes it and passes null. The note looks like a
// time but must stay text.
test('notices are told to who shows them', async () => {
  const heard = vi.fn();
  direct.onAvis(heard);
  await hear(message(51, { id: 5, personne_id: 'lea', note: '2026-01-01 10:00:00' }));
  await hear(message(53, { id: 5, personne_id: 'lea' }));
  expect(heard.mock.calls).toEqual([
    [expect.objectContaining({ id: 5, note: '2026-01-01 10:00:00' })],
    [null],
  ]);
});

test('a departure that a device without a connection tells late is not taken for the last word', async () => {
  // Reads the faked clock, so with noon as now, 240 minutes ago is 08:00.
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
  const noon = new Date(at('12:00')).getTime();
  // Only `Date` is faked: `hear` waits on a real timeout, which would otherwise never fire.
  vi.useFakeTimers({ toFake: ['Date'], now: noon });
  try {
    const names = () => direct.departsTardifs().map(({ personne }) => personne.id);
    await hear(message(1, { id: 5, ...lea, debut: minutesAgo(240) }));
    // What this device has missed itself is no news of that kind.
    void connect();
    // She left at 08:40, but this envelope is the first since the reconnection, so the gap was on
    // this device's side.
    await hear(message(11, { id: 7, ...lea, fin: minutesAgo(200) }));
    expect(names()).toEqual([]);
    await hear(message(1, { id: 6, ...lea, debut: minutesAgo(180) }));
    // A 10:30 departure heard at noon, with no reconnection before it, counts as late.
    await hear(message(11, { id: 8, ...lea, fin: minutesAgo(90) }));
    expect(names()).toEqual(['lea']);
    // She had come back, and is recorded now.
    await hear(message(1, { id: 9, ...lea, debut: minutesAgo(0) }));
    expect(names()).toEqual([]);
    // Dated 12:01, one minute ahead of the faked clock: a departure that isn't late must not be
    // listed.
    await hear(message(11, { id: 10, ...lea, fin: minutesAgo(-1) }));
    expect(names()).toEqual([]);
  } finally {
    // In `finally`, so that a failed expectation doesn't leave later tests at a frozen noon.
    vi.useRealTimers();
  }
});
