import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { HttpFailure } from '#kit/http/http';
import { AlertService } from './alert.ts';
import { AuthService } from './auth.ts';
import { preloadDialogs } from './dialogs/open.ts';
import { setUpShell } from './testing.ts';

const hostile = `<b>Non</b><img src="x" onerror="steal()"><a href="javascript:steal()">ici</a><script>steal()</script>`;

beforeAll(preloadDialogs);

/** The open box, once it is there; it closes by its first button. */
async function box(): Promise<HTMLElement> {
  return vi.waitFor(() => {
    const found = document.querySelector<HTMLElement>('app-alert-box');
    expect(found?.querySelector('button')).toBeTruthy();
    return found!;
  }, 4000);
}

test.each<[string, () => Promise<unknown>]>([
  [
    'a refusal of the server',
    () => {
      const data = { error: 'invalid_grant', error_description: hostile };
      return TestBed.inject(AuthService).handleLoginError('a', new HttpFailure(400, data, ''));
    },
  ],
  ['a question', () => TestBed.inject(AlertService).messageWithActionYesNo(hostile, hostile, hostile)],
  ['a prompt', () => TestBed.inject(AlertService).askValue(hostile, hostile, hostile, { value: hostile })],
])('%s shows its emphasis, and runs nothing', async (_, ask) => {
  setUpShell();
  const answered = ask();
  const element = await box();
  expect(element.querySelector('#alertMessage b')?.textContent).toBe('Non');
  const live = [...element.querySelectorAll('*')].filter(
    ({ tagName, attributes }) =>
      tagName === 'SCRIPT' ||
      [...attributes].some(({ name, value }) => name.startsWith('on') || value.startsWith('javascript:')),
  );
  expect(live).toEqual([]);
  element.querySelector('button')!.click();
  await answered;
});

test('a sign-in that is blocked without a word from the server is explained in ours', async () => {
  setUpShell();
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('fr', { EMAIL_BLOCKED: 'Cette connexion est bloquée.' });
  translate.use('fr');
  const failure = new HttpFailure(400, { error: 'no_user_allows_from_this_ip' }, '');
  const answered = TestBed.inject(AuthService).handleLoginError('a', failure);
  const element = await box();
  expect(element.querySelector('#alertMessage')?.textContent).toBe('Cette connexion est bloquée.');
  element.querySelector('button')!.click();
  await answered;
});
