import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { AlertService } from './alert.ts';
import { AuthService } from './auth.ts';
import { EventBus } from './eventBus.ts';
import { ModalService } from './modal.ts';
import { ProfileStep } from './profileStep.ts';
import { StorageService } from './storage.ts';
import { setUpShell, tokenOf } from './testing.ts';

interface Person {
  readonly Key: string;
  readonly ClientType?: string;
  readonly Locked?: boolean;
}

/** Signs in someone with these profiles; the chooser gives `chosen`. */
async function signIn(people: Person[], chosen?: Person) {
  const claims = people.flatMap(({ Key, Locked }) => [
    [`Client_${Key}`, 1],
    [`PersonneId_${Key}`, Key],
    [`Locked_${Key}`, Locked],
  ]);
  setUpShell({
    token: () => ({ access_token: tokenOf(Object.fromEntries(claims)), refresh_token: 'r' }),
    'api/Account/Modules': () => people,
  });
  const open = vi
    .spyOn(TestBed.inject(ModalService), 'open')
    .mockResolvedValue(chosen && { privateKey: chosen.Key, clientType: chosen.ClientType });
  const tell = vi.spyOn(TestBed.inject(AlertService), 'messageConst').mockResolvedValue();
  const signOut = vi.fn();
  TestBed.runInInjectionContext(() => TestBed.inject(EventBus).subscribe('internal_logout', signOut));
  await TestBed.inject(AuthService).login('lea', 'secret');
  const storage = TestBed.inject(StorageService);
  return {
    open,
    tell,
    signOut,
    storage,
    step: TestBed.inject(ProfileStep),
    url: () => TestBed.inject(Router).url,
  };
}

const school = { Key: 'E', ClientType: '3' };
const daycare = { Key: 'C', ClientType: '1' };

test('the only profile opens the menus of its real client type', async () => {
  const { step, open, storage, url } = await signIn([school]);
  await step.run();
  expect([open.mock.calls.length, storage.client_type(), url()]).toEqual([0, '3', '/menu/sub']);
});

test.each([
  ['several profiles', [daycare, school]],
  ['one locked profile', [{ ...daycare, Locked: true }]],
])('%s open the chooser, also after a reload in front of it', async (_, people) => {
  const { step, open, storage } = await signIn(people, school);
  expect(await step.check()).toBe(true);
  expect([open.mock.calls.length, storage.private_key(), storage.client_type()]).toEqual([1, 'E', '3']);
});

test('a settled session opens no chooser', async () => {
  const { step, open } = await signIn([daycare, school], daycare);
  await step.run();
  expect([await step.check(), open.mock.calls.length]).toEqual([true, 1]);
});

test.each([
  ['who closes the chooser', [daycare, school], 0],
  ['without any profile', [], 1],
])('someone %s is signed out', async (_, people, messages) => {
  const { step, signOut, tell, url } = await signIn(people);
  await step.run();
  expect([signOut.mock.calls.length, tell.mock.calls.length, url()]).toEqual([1, messages, '/']);
});
