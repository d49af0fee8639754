import { TestBed } from '@angular/core/testing';
import { canStore, openBrowserDatabase, readStored, writeStored } from '#bridge/storage';
import { DeviceStore, done } from './deviceStore.ts';
import { StorageService } from './storage.ts';
import { setUpShell } from './testing.ts';

const started = () => TestBed.inject(StorageService);

/** The page again, on the same device; mostly in a new tab. */
function reload(sameTab = false): StorageService {
  TestBed.resetTestingModule();
  if (!sameTab) sessionStorage.clear();
  return TestBed.inject(StorageService);
}

beforeEach(() => void setUpShell());

/** Closes what is opened from now on, as browsers do by themselves. */
function closing(): () => void {
  const { mock } = vi.spyOn(indexedDB, 'open');
  return () => mock.results.forEach(({ value }) => (value as IDBOpenDBRequest).result.close());
}

test('the session is there after a restart, for the management application too', async () => {
  await Promise.all([started().token.set('t1'), started().private_key.set('K_1')]);
  const storage = reload();
  expect(storage.token()).toBe('');
  await storage.loadCache();
  expect([storage.token(), storage.private_key()]).toEqual(['t1', 'K_1']);
  expect(['accessToken', 'token', 'module'].map((key) => sessionStorage.getItem(key))).toEqual([
    't1',
    't1',
    'K_1',
  ]);
});

test('a phone that has slept long keeps the renewed token', async () => {
  const close = closing();
  await started().loadCache();
  close();
  await started().token.set('t2');
  const storage = reload();
  await storage.loadCache();
  expect(storage.token()).toBe('t2');
});

test('a browser that never answers the first opening gives the session at the next', async () => {
  await started().token.set('t1');
  const storage = reload();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.spyOn(indexedDB, 'open').mockReturnValueOnce({} as IDBOpenDBRequest);
  const loading = storage.loadCache();
  await vi.advanceTimersByTimeAsync(5500);
  vi.useRealTimers();
  await loading;
  expect(storage.token()).toBe('t1');
});

test('a tab whose session has ended elsewhere starts without its token', async () => {
  sessionStorage.setItem('accessToken', 'old');
  await started().loadCache();
  expect(readStored('accessToken')).toBe('');
});

describe('a page that is open', () => {
  const signedIn = async () => {
    const storage = started();
    await storage.loadCache();
    await Promise.all([storage.refresh_token.set('r1'), storage.private_key.set('K1')]);
    return storage;
  };
  const renewal = { replaced: 'r1', accessToken: 't2', refreshToken: 'r1' };

  test('keeps its session when the browser clears the device store away, and gives it to new tabs', async () => {
    const close = closing();
    const storage = await signedIn();
    writeStored('reponsesVisite', 'not saved yet');
    localStorage.setItem('roles', 'of the management application');
    close();
    indexedDB = new IDBFactory();
    expect(await storage.renew(renewal)).toBe(true);
    for (const sameTab of [false, true]) {
      const next = reload(sameTab);
      await next.loadCache();
      expect([next.token(), next.private_key()]).toEqual(['t2', 'K1']);
    }
    expect(readStored('reponsesVisite')).toBe('not saved yet');
  });

  test('ends with the session that another one has signed out of, also after the browser has cleared the store', async () => {
    const close = closing();
    const storage = await signedIn();
    const ofOther = readStored('session');
    close();
    indexedDB = new IDBFactory();
    await storage.renew(renewal);
    await storage.clear();
    writeStored('session', ofOther);
    const other = reload(true);
    await other.loadCache();
    expect(other.refresh_token()).toBe('');
  });

  test('keeps its session when it is loaded again in a browser that stores nothing', async () => {
    vi.spyOn(indexedDB, 'open').mockImplementation(() => {
      throw new DOMException('Refused', 'SecurityError');
    });
    await signedIn();
    const again = reload(true);
    await again.loadCache();
    expect([again.refresh_token(), again.private_key()]).toEqual(['r1', 'K1']);
  });
});

test('another tab shares its new token, but not its profile', async () => {
  const storage = started();
  await Promise.all([storage.token.set('t1'), storage.private_key.set('K1')]);
  await storage.loadCache();
  await new DeviceStore(storage.name).set([
    ['id_token', 't2'],
    ['private_key', 'K2'],
  ]);
  await storage.loadCache();
  expect([storage.token(), storage.private_key(), readStored('module')]).toEqual(['t2', 'K1', 'K1']);
});

test.each([
  ['reloaded, opens where it was', '/liste', 'K1', true],
  ['after a change of profile in another one, does not', '/presence', 'K2', true],
  ['opened anew, begins where any was last', '/presence', 'K1', false],
])('a tab, %s', async (_, expected, profile, keepsSession) => {
  await started().loadCache();
  await started().private_key.set('K1');
  writeStored('lastroute', '/liste');
  // Another tab goes on.
  localStorage.setItem('lastroute', '/presence');
  await new DeviceStore(started().name).set([['private_key', profile]]);
  const storage = reload(keepsSession);
  await storage.loadCache();
  expect(storage.last_route()).toBe(expected);
});

test.each([
  ['stays at its own profile', 'ana', '', 'K1', '/liste'],
  ['goes to the chosen one while it was still choosing', 'ana', 'true', 'K2', ''],
  ['follows another user', 'zoe', '', 'K2', ''],
])('a tab that is loaded again %s', async (_, email, pending, expected, route) => {
  const storage = started();
  await storage.loadCache();
  const profiles = [{ Key: 'K1', PersonneId: 'p1', Roles: '7' }, { Key: 'K2' }];
  await Promise.all([
    storage.email.set('ana'),
    storage.authentication.set(JSON.stringify(profiles)),
    storage.private_key.set('K1'),
    storage.client_type.set('3'),
    storage.loginPending.set(pending),
  ]);
  sessionStorage.setItem('lastroute', '/liste');
  // Another tab goes on.
  await new DeviceStore(storage.name).set([
    ['email', email],
    ['private_key', 'K2'],
    ['clientType', '1'],
    ['loginPending', ''],
  ]);
  const after = reload(true);
  await after.loadCache();
  expect([after.private_key(), readStored('module'), after.last_route()]).toEqual([
    expected,
    expected,
    route,
  ]);
  if (expected === 'K1')
    expect([after.person_id(), after.roles(), after.client_type()]).toEqual(['p1', '7', '3']);
});

test('a load that is under way brings no old token back', async () => {
  const storage = started();
  await storage.token.set('old');
  const loading = storage.loadCache();
  void storage.token.set('new');
  await loading;
  expect([storage.token(), readStored('accessToken')]).toEqual(['new', 'new']);
});

test('a sign-out leaves no token, profile or open screen, but the device and its saved users', async () => {
  const storage = started();
  await storage.loadCache();
  await Promise.all([
    storage.token.set('t'),
    storage.refresh_token.set('r'),
    storage.private_key.set('K'),
    storage.addUser('lea@a.example'),
  ]);
  writeStored('lastroute', '/enfant/1');
  const device = storage.deviceId();
  await storage.clear();
  const after = reload();
  await after.loadCache();
  expect([after.token(), after.refresh_token(), after.private_key(), after.last_route()]).toEqual(
    Array(4).fill(''),
  );
  expect(Object.values({ ...sessionStorage }).filter((text) => ['t', 'r', 'K'].includes(text))).toEqual([]);
  expect([after.users(), after.last_user(), after.deviceId()]).toEqual([
    'lea@a.example',
    'lea@a.example',
    device,
  ]);
});

test('saved users stand once, in order; the last one is forgotten with its name', async () => {
  const storage = started();
  for (const name of ['zoe', 'ana', 'zoe']) await storage.addUser(name);
  expect([storage.users(), storage.last_user()]).toEqual(['ana,zoe', 'zoe']);
  await storage.removeUser('zoe');
  expect([storage.users(), storage.last_user()]).toEqual(['ana', '']);
});

test.each([
  ['the only one, whatever was selected', ['a'], 'x', 'a'],
  ['the first while none is selected', ['a', 'b'], '', 'a'],
  ['the selected one', ['a', 'b'], 'b', 'b'],
  ['none when the selected one is gone', ['a', 'b'], 'x', undefined],
])('the current profile: %s', async (_, ids, selected, expected) => {
  const storage = started();
  await storage.authentication.set(JSON.stringify(ids.map((PersonneId) => ({ PersonneId }))));
  await storage.selected_person_id.set(selected);
  expect(storage.getCurrentAuthentication()?.personId).toBe(expected);
});

test.each([
  ['10,1', '1', [true, false, false]],
  ['10,11', '2', [false, true, false]],
  ['', '1', [false, false, true]],
])('roles "%s" of a person of type %s', async (roles, type, expected) => {
  const storage = started();
  await Promise.all([storage.roles.set(roles), storage.personne_type.set(type)]);
  expect([storage.is_admin(), storage.is_educator(), storage.is_contact()]).toEqual(expected);
});

test('the management application decides whether work goes on offline', async () => {
  expect(await started().isOnline()).toBe(true);
  const params = (await openBrowserDatabase()).transaction('params', 'readwrite').objectStore('params');
  await done(params.put('offline', 'connection'));
  expect(await started().isOnline()).toBe(false);
});

test('a session of an earlier version moves out of the local storage, once', async () => {
  Object.entries({ id_token: 't', users: 'ana', deviceId: 'd' }).forEach(([key, text]) =>
    localStorage.setItem(key, text),
  );
  await started().loadCache();
  localStorage.setItem('id_token', 'again');
  const storage = reload();
  await storage.loadCache();
  expect([storage.token(), storage.users(), storage.deviceId()]).toEqual(['t', 'ana', 'd']);
});

test.each(['localStorage', 'sessionStorage'])('without %s no sign-in begins', (name) => {
  expect(canStore()).toBe(true);
  vi.stubGlobal(name, null);
  expect(canStore()).toBe(false);
  vi.unstubAllGlobals();
});

test('a browser whose storage is full still lets people work', () => {
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('The quota has been exceeded.', 'QuotaExceededError');
  });
  writeStored('lastroute', '/presence');
  vi.restoreAllMocks();
  expect(readStored('lastroute')).toBeNull();
});
