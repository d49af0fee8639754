import { TestBed } from '@angular/core/testing';
import { App } from './app.ts';
import { EventBus } from './eventBus.ts';
import { PushNotificationService } from './pushNotification.ts';
import { StorageService } from './storage.ts';
import { setUpShell, tokenOf } from './testing.ts';

test('a sign-out takes the device off the notifications with the old credentials, and is no reason for another', async () => {
  const sent = setUpShell({
    'api/PushNotification/unregister': () => new Response(null, { status: 401 }),
  });
  const storage = TestBed.inject(StorageService);
  const token = tokenOf({});
  await Promise.all([storage.token.set(token), storage.private_key.set('K'), storage.refresh_token.set('r')]);
  TestBed.inject(PushNotificationService).registrationId = 'phone';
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
