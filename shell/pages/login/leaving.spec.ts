import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { TestBed } from '@angular/core/testing';
import { NEVER } from 'rxjs';
import { StorageService } from '../../core/storage.ts';
import { setUpShell, tokenOf } from '../../core/testing.ts';
import { EmailLoginModalComponent } from './emailLogin.ts';
import { RegisterModalComponent } from './register.ts';

/** A token endpoint that answers when told to. */
function thinkingServer() {
  const answer = Promise.withResolvers<unknown>();
  const sent = setUpShell({ token: () => answer.promise });
  TestBed.overrideProvider(DIALOG_DATA, { useValue: { username: 'lea@a.example' } });
  TestBed.overrideProvider(DialogRef, { useValue: { close: vi.fn(), keydownEvents: NEVER } });
  const accept = () => answer.resolve({ access_token: tokenOf({}), refresh_token: 'r' });
  return { accept, asked: () => sent.some(({ path }) => path === 'token') };
}

test.each([
  [
    'sign-in',
    () => {
      const dialog = TestBed.createComponent(EmailLoginModalComponent).componentInstance;
      return { done: dialog['login'](), close: () => dialog['close']() };
    },
  ],
  [
    'registration',
    () => {
      const dialog = TestBed.createComponent(RegisterModalComponent).componentInstance;
      return { done: dialog['register'](), close: () => dialog['close']() };
    },
  ],
])('a %s that is closed while the server thinks signs nobody in', async (_, begin) => {
  const { accept, asked } = thinkingServer();
  const { done, close } = begin();
  await vi.waitUntil(asked, 4000);
  close();
  accept();
  await done;
  expect(TestBed.inject(StorageService).refresh_token()).toBe('');
});
