import { TestBed } from '@angular/core/testing';
import { type EntityManager, EntityQuery, type SaveResult } from 'breeze-client';
import { Common } from '../common/common.ts';
import { ConfirmDialog } from '../common/confirmDialog.ts';
import { events } from '../common/events.ts';
import { NetworkManager } from './networkManager.ts';

/** Bundles as they reach the server; `answer` ends the one that waits. */
let bundles: string[];
let answer: (status: number) => void;

const quick = { timeBeforeRetry: 1 };

beforeEach(() => {
  bundles = [];
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    if (url.endsWith('getSettings'))
      return Promise.resolve(Response.json({ saveChanges: quick, executeQuery: quick }));
    bundles.push(String(init.body));
    return new Promise((resolve) => (answer = (status) => resolve(new Response('{}', { status }))));
  });
});
afterEach(() => vi.unstubAllGlobals());

/** An entity manager whose changes are counted: each save sends those made until then. */
function newManager(network: NetworkManager) {
  const state = { changes: 1 };
  const manager = {
    saveOptions: {},
    saveChanges: (_: undefined, saveOptions: object) => {
      const data = JSON.stringify({ changes: state.changes, saveOptions });
      return network.sendEntityRequest({
        method: 'POST',
        url: '/breeze/Breeze/SaveChanges',
        data,
      }) as unknown;
    },
  } as unknown as EntityManager;
  return { manager, state };
}

const arrived = (count: number) => vi.waitFor(() => expect(bundles).toHaveLength(count));

test('a save asked for during another leaves right after it, with what changed since', async () => {
  const network = TestBed.inject(NetworkManager);
  const { manager, state } = newManager(network);
  const first = network.saveChanges(manager);
  await arrived(1);
  state.changes = 2;
  const second: Promise<SaveResult> = network.saveChanges(manager);
  expect(network.isSaving()).toBe(true);
  answer(200);
  await first;
  await arrived(2);
  answer(200);
  await second;
  const [one, two] = bundles.map((bundle) => JSON.parse(bundle));
  expect([one.changes, two.changes]).toEqual([1, 2]);
  expect(one.saveOptions.tag).not.toBe(two.saveOptions.tag);
  expect(network.isSaving()).toBe(false);
});

test('a save without an answer is sent again as it was, with the same tag', async () => {
  const network = TestBed.inject(NetworkManager);
  const { manager, state } = newManager(network);
  const saved = network.saveChanges(manager);
  await arrived(1);
  state.changes = 2;
  answer(504);
  await arrived(2);
  answer(200);
  await saved;
  expect(bundles[1]).toBe(bundles[0]);
});

test('a refused save does not hold up the next', async () => {
  const network = TestBed.inject(NetworkManager);
  const { manager } = newManager(network);
  const refused = expect(network.saveChanges(manager)).rejects.toMatchObject({ status: 403 });
  const next = network.saveChanges(manager);
  await arrived(1);
  answer(403);
  await refused;
  await arrived(2);
  answer(200);
  await next;
});

test('a query in the background is tried until it arrives, and nobody is asked', async () => {
  const show = vi.spyOn(TestBed.inject(ConfirmDialog), 'show');
  const network = TestBed.inject(NetworkManager);
  const manager = {
    executeQuery: () => network.sendEntityRequest({ url: '/breeze/Breeze/presence_histo' }),
  } as unknown as EntityManager;
  const found = network.executeQuery(EntityQuery.from('presence_histo'), manager, {
    inBackground: true,
  });
  for (let tries = 1; tries <= 12; tries++) {
    await arrived(tries);
    answer(tries < 12 ? 503 : 200);
  }
  await found;
  expect(show).not.toHaveBeenCalled();
});

test.each([true, false])('a lost network covers the page unless the call is unseen: %s', async (isUnseen) => {
  const broadcast = vi.spyOn(TestBed.inject(Common), 'broadcast');
  const network = TestBed.inject(NetworkManager);
  const found = network.http({ url: '/api/Document/getPhotos', timeBeforeRetry: 1, isUnseen });
  await arrived(1);
  answer(504);
  await arrived(2);
  answer(200);
  await found;
  const told = broadcast.mock.calls.map(([event]) => event);
  expect(told.includes(events.networkProblemStart)).toBe(!isUnseen);
});

test('a final failure offers to reload the page where the caller wants it', async () => {
  const network = TestBed.inject(NetworkManager);
  const told = vi.spyOn(network, 'loadingErrorDialog').mockReturnValue();
  for (const reloadWhenError of [false, true]) {
    const refused = network.http({ url: '/api/Account/Users' }, reloadWhenError);
    await arrived(1 + Number(reloadWhenError));
    answer(403);
    await expect(refused).rejects.toMatchObject({ status: 403 });
    expect(told).toHaveBeenCalledTimes(Number(reloadWhenError));
  }
});

test('a call that is tried again has the address of its first try, by which the server knows it', async () => {
  const addresses: string[] = [];
  vi.stubGlobal('fetch', async (url: string) => {
    addresses.push(url);
    return new Response('null', { status: addresses.length === 1 ? 504 : 200 });
  });
  const network = TestBed.inject(NetworkManager);
  const request = { method: 'POST', url: '/api/x?id=1', timeBeforeRetry: 1 };
  await network.http(request);
  await network.http(request);
  const [first, again, next] = addresses;
  expect(first).toMatch(/\?id=1&requestId=.+/);
  expect(again).toBe(first);
  expect(next).not.toBe(first);

  // So does what leaves once, when its user sends it again for want of an answer.
  addresses.length = 0;
  const send = (message: string) =>
    network.http({ method: 'POST', url: '/api/sendX', data: { message } }).catch(() => undefined);
  for (const message of ['a', 'a', 'a', 'b']) await send(message);
  expect(addresses[1]).toBe(addresses[0]);
  expect(new Set(addresses).size).toBe(3);
});
