import { TestBed } from '@angular/core/testing';
import type { Device } from '#bridge/device';
import { App } from './app.ts';
import { EventBus } from './eventBus.ts';
import { StorageService } from './storage.ts';
import { setUpShell, tokenOf } from './testing.ts';

test('a sign-out takes the device off the notifications with the old credentials, and is no reason for another', async () => {
  const sent = setUpShell({
    'api/PushNotification/unregister': () => new Response(null, { status: 401 }),
  });
  const storage = TestBed.inject(StorageService);
  const token = tokenOf({});
  await Promise.all([storage.token.set(token), storage.private_key.set('K'), storage.refresh_token.set('r')]);
  await storage.registrationId.set('phone');
  TestBed.createComponent(App);
  const signOuts = vi.fn();
  TestBed.runInInjectionContext(() => TestBed.inject(EventBus).subscribe('internal_logout', signOuts));

  TestBed.inject(EventBus).publish('internal_logout');
  await vi.waitFor(() => expect(storage.token()).toBe(''), 5000);
  await new Promise((resolve) => setTimeout(resolve, 50));

  const [{ path, headers }, logout] = sent;
  expect(logout).toMatchObject({ path: 'api/Account/Logout' });
  expect(logout.headers.get('Authorization')).toBe(`Bearer ${token}`);
  expect([path, headers.get('Authorization'), headers.get('privateKey')]).toEqual([
    'api/PushNotification/unregister',
    `Bearer ${token}`,
    'K',
  ]);
  expect([storage.token(), storage.private_key(), signOuts.mock.calls.length]).toEqual(['', '', 1]);
});

test.each([
  [
    'the network is back',
    (listeners: ((connected: boolean) => void)[]) => listeners.forEach((tell) => tell(true)),
  ],
  ['the application opens next', () => void TestBed.createComponent(App)],
])('a phone signed out without a network gets no more notices once %s', async (_, goOn) => {
  const listeners: ((connected: boolean) => void)[] = [];
  const network = { connected: true, onChange: (tell: (connected: boolean) => void) => listeners.push(tell) };
  vi.stubGlobal('device', { network } as unknown as Device);
  let isCut = true;
  const answer = () => (isCut ? Promise.reject(new TypeError('No connection')) : true);
  const path = 'api/PushNotification/unregister';
  const sent = setUpShell({ [path]: answer, 'api/Account/Logout': answer });
  const storage = TestBed.inject(StorageService);
  await Promise.all([
    storage.token.set(tokenOf({})),
    storage.refresh_token.set('r'),
    storage.registrationId.set('phone'),
  ]);
  TestBed.createComponent(App);
  TestBed.inject(EventBus).publish('internal_logout');
  await vi.waitUntil(() => sent.some((call) => call.path === 'api/Account/Logout'));

  isCut = false;
  sent.length = 0;
  goOn(listeners);
  await vi.waitUntil(() => !storage.registrationId());
  expect(sent.map((call) => [call.path, call.headers.get('Authorization')])).toEqual([[path, null]]);
  vi.unstubAllGlobals();
});
