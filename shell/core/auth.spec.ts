import { TestBed } from '@angular/core/testing';
import { frameId } from '#bridge/messages';
import { HttpAborted, HttpFailure } from '#kit/http/http';
import { AlertService } from './alert.ts';
import { AuthService } from './auth.ts';
import { DeviceStore } from './deviceStore.ts';
import { preloadDialogs } from './dialogs/open.ts';
import { EventBus } from './eventBus.ts';
import { frameWindow } from './frame.ts';
import { LoadingService } from './loading.ts';
import { NetworkManager } from './networkManager.ts';
import { PartnerClient } from './partnerClient.ts';
import { PushNotificationService } from './pushNotification.ts';
import { StorageService } from './storage.ts';
import { type Sent, setUpShell, tokenOf } from './testing.ts';

const two = {
  unique_name: 'lea@a.example',
  Client_K1: 1,
  PersonneId_K1: 'p1',
  PersonneTypeId_K1: 2,
  PersonneRoles_K1: '1,6',
  Client_K2: 2,
  PersonneId_K2: 'p2',
  Locked_K2: true,
};
const grantOf = (claims: object, secondsLeft?: number) => ({
  access_token: tokenOf({ ...claims }, secondsLeft),
  refresh_token: 'r2',
});
const fieldsOf = ({ body }: Sent) => Object.fromEntries(body.split('&').map((pair) => pair.split('=')));

const get = <T>(type: new () => T) => TestBed.inject(type);

beforeAll(preloadDialogs);

/** Signed in with this token, one refresh token and these profiles. */
async function signedIn(token: string, profiles: object[] = []): Promise<void> {
  const storage = get(StorageService);
  await Promise.all([
    storage.token.set(token),
    storage.refresh_token.set('r1'),
    storage.authentication.set(JSON.stringify(profiles)),
    storage.private_key.set('K1'),
  ]);
}

test('a password grant keeps the profiles of the token and works as the first', async () => {
  const sent = setUpShell({ token: () => grantOf(two) });
  expect(await get(AuthService).login('léa b@a.example', 'a+b&c', undefined, 'SMS')).toEqual({
    username: 'lea@a.example',
  });
  const fields = fieldsOf(sent[0]);
  expect(fields).toMatchObject({
    username: 'l%C3%A9a%20b%40a.example%3BSMS',
    password: 'a%2Bb%26c',
    v: 'v3.12.5',
  });
  expect(fields).not.toHaveProperty('otpCode');
  const storage = get(StorageService);
  expect(storage.authentications()).toMatchObject([
    { privateKey: 'K1', personId: 'p1', clientType: '0', locked: false },
    { privateKey: 'K2', personId: 'p2', locked: true },
  ]);
  expect([storage.private_key(), storage.selected_person_id(), storage.roles()]).toEqual(['K1', 'p1', '1,6']);
});

test('whoever has just signed out finds no open session on the sign-in page', async () => {
  setUpShell({ 'api/Account/Logout': () => null });
  await signedIn(tokenOf({}));
  const auth = get(AuthService);
  // The partner's tokens take their time to go.
  const never = new Promise<never>(() => undefined);
  vi.spyOn(get(PartnerClient), 'logout').mockReturnValue(never);
  // Another tab renews a session meanwhile.
  vi.spyOn(navigator.locks, 'request').mockReturnValue(never);
  void auth.logout();
  expect(await auth.isAuthenticated()).toBe(false);
});

const ofSession = ['id_token', 'refresh_token', 'authentication'];

test.each([
  ['here', () => get(AuthService).logout()],
  [
    'in another tab',
    () => new DeviceStore(get(StorageService).name).set(ofSession.map((key) => [key, undefined])),
  ],
])('a session that ends %s while it is being renewed stays ended', async (_, end) => {
  const late = Promise.withResolvers<void>();
  const sent = setUpShell({ token: () => late.promise.then(() => grantOf(two)) });
  await signedIn(tokenOf({}, -10));
  const renewed = get(AuthService).refresh_token();
  await vi.waitUntil(() => sent.some(({ path }) => path === 'token'));
  await end();
  late.resolve();
  expect(await renewed).toBe(false);
  const left = await new DeviceStore(get(StorageService).name).getAll();
  expect(ofSession.filter((key) => left.has(key))).toEqual([]);
});

test('the end of the session does not overtake what still needs it', async () => {
  const first = Promise.withResolvers<void>();
  const sent = setUpShell({ 'api/PushNotification/unregister': () => first.promise });
  await signedIn(tokenOf({}));
  await get(StorageService).registrationId.set('x');
  get(PushNotificationService).unRegisterPushNotif();
  await get(AuthService).logout();
  expect(sent.map(({ path }) => path)).toEqual(['api/PushNotification/unregister']);
  first.resolve();
  await vi.waitUntil(() => sent.length > 1);
  expect(sent[1]!.headers.get('Authorization')).toBe(sent[0]!.headers.get('Authorization'));
});

test('what one user has under way does not go on as the next one', async () => {
  const sent = setUpShell({ 'api/suite': () => new Response(null, { status: 503 }) });
  await signedIn(tokenOf({}));
  const call = get(NetworkManager).checkHttp({ url: '/api/suite', timeBeforeRetry: 10 });
  const ended = expect(call).rejects.toBeInstanceOf(HttpAborted);
  await vi.waitUntil(() => sent.length > 1);
  await get(AuthService).logout();
  await signedIn(tokenOf({}));
  sent.length = 0;
  await ended;
  expect(sent.filter(({ path }) => path === 'api/suite')).toEqual([]);
});

test('those who ask at once share one refresh grant', async () => {
  const sent = setUpShell({ token: () => grantOf(two) });
  await signedIn(tokenOf({}, -10));
  const auth = get(AuthService);
  expect(await Promise.all([auth.isAuthenticated(), auth.isAuthenticated()])).toEqual([true, true]);
  expect(sent.map(({ path }) => path)).toEqual(['token']);
  expect(fieldsOf(sent[0])).toMatchObject({ refresh_token: 'r1', private_key: 'K1' });
  expect(get(StorageService).refresh_token()).toBe('r2');
});

test.each([
  ['a valid token', tokenOf({}), true],
  ['a token without end', 'a.e30.b', true],
  ['a refused refresh token', tokenOf({}, -1), false],
  ['no session', '', false],
])('signed in with %s', async (_, token, expected) => {
  setUpShell({ token: () => Response.json({ error: 'invalid_grant' }, { status: 400 }) });
  vi.spyOn(console, 'error').mockReturnValue();
  if (token) await signedIn(token);
  let signOuts = 0;
  get(EventBus).subscribe('internal_logout', () => signOuts++, {
    onDestroy: () => () => {},
    destroyed: false,
  });
  expect(await get(AuthService).isAuthenticated()).toBe(expected);
  expect(signOuts > 0).toBe(!expected && !!token);
});

test('a session outlives a lost connection, and the escape key', async () => {
  setUpShell({ token: () => grantOf(two) });
  await signedIn(tokenOf({}, -1));
  vi.spyOn(get(NetworkManager), 'untilAnswered').mockRejectedValueOnce(new HttpFailure(0, null, ''));
  const isAuthenticated = get(AuthService).isAuthenticated();
  const retry = await vi.waitUntil(() => document.querySelector<HTMLElement>('app-alert-box button'), 4000);
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  retry.click();
  expect(await isAuthenticated).toBe(true);
});

test('one try to renew the session is one grant: other tabs wait for its end, and its user for the question', async () => {
  const sent = setUpShell({ token: () => new Response(null, { status: 503 }) });
  const grant = { url: '/token', nbTryBeforeMessage: 1, noRetryDialog: true };
  await expect(get(NetworkManager).checkHttp(grant)).rejects.toMatchObject({ status: 503 });
  expect(sent).toHaveLength(1);
});

test('a server that cannot renew the session keeps nobody from signing in anew', async () => {
  setUpShell({ token: () => new Response(null, { status: 500 }) });
  vi.spyOn(console, 'error').mockReturnValue();
  await signedIn(tokenOf({}, -1));
  const answer = { button: 'logout', values: new Map() };
  const ask = vi.spyOn(get(AlertService), 'show').mockResolvedValue(answer);
  expect(await get(AuthService).isAuthenticated()).toBe(false);
  expect(ask).toHaveBeenCalledWith(expect.objectContaining({ message: 'SERVER_UNEXPECTED_ANSWER' }));
});

test('offline, a stored session gets in however old it is; nobody else does', async () => {
  const sent = setUpShell();
  vi.spyOn(get(StorageService), 'isOnline').mockResolvedValue(false);
  expect(await get(AuthService).isAuthenticated()).toBe(false);
  await signedIn(tokenOf({}, -1));
  expect(await get(AuthService).isAuthenticated()).toBe(true);
  expect(sent).toEqual([]);
});

test('over the daily work an old token is renewed by its next call: no question covers attendance', async () => {
  const sent = setUpShell();
  await signedIn(tokenOf({}, -1));
  document.body.innerHTML = `<iframe id="${frameId}"></iframe>`;
  Object.assign(frameWindow()!, { coverFromShell: () => undefined });
  expect(await get(AuthService).isAuthenticated()).toBe(true);
  expect(sent).toEqual([]);
  document.body.innerHTML = '';
});

test('a device whose clock is hours ahead gets in all the same', async () => {
  setUpShell({ token: () => grantOf(two, -7200) });
  await signedIn(tokenOf({}, -7200));
  expect(await get(AuthService).isAuthenticated()).toBe(true);
});

test.each([
  ['keeps the chosen profile, with its new rights', 'K2', ['K2', '8']],
  ['never moves open work to another profile when its own is gone', 'K3', ['K3', '7']],
])('a refresh %s', async (_, key, expected) => {
  // The same person works at two clients.
  const claims = { ...two, PersonneId_K2: 'p1', PersonneRoles_K2: '8' };
  setUpShell({ token: () => grantOf(claims) });
  await signedIn(tokenOf({}, -1));
  const storage = get(StorageService);
  const { private_key, selected_person_id, client_type, roles } = storage;
  await Promise.all([
    private_key.set(key),
    selected_person_id.set('p1'),
    client_type.set('4'),
    roles.set('7'),
  ]);
  await get(AuthService).refresh_token();
  expect([private_key(), roles(), client_type()]).toEqual([...expected, '4']);
});

test('a code is asked for once, however slow the server is', async () => {
  const sent = setUpShell({ token: () => Promise.reject(new TypeError('Failed to fetch')) });
  await expect(get(AuthService).login('a', 'b', undefined, 'SMS')).rejects.toMatchObject({ status: 0 });
  expect(sent).toHaveLength(1);
});

test.each([
  ['a wrong password', 400, { error: 'invalid_grant' }, 'USER_PASSWORD_ERROR', 'logout'],
  [
    'a text for several languages',
    400,
    { error: 'email_blocked', error_description: 'Oh! <locale=fr-CA>Non</locale><locale=en-CA>No</locale>.' },
    'Oh! Non.',
    'logout',
  ],
  [
    'a text for readers of English alone',
    400,
    { error: 'email_blocked', error_description: '<locale=en-CA>No</locale>' },
    'EMAIL_BLOCKED',
    'logout',
  ],
  ['an expired code', 400, { error: 'otp_error' }, 'OTP_ERROR_MESSAGE', 'logout'],
  ['no network', 0, null, 'NETWORK_UNREACHABLE', 'ok'],
  ['an answer without sense', 200, '<html>', 'SERVER_UNEXPECTED_ANSWER', 'ok'],
])('a refused sign-in explains %s', async (_, status, data, message, answer) => {
  setUpShell();
  const show = vi.spyOn(get(AlertService), 'show').mockResolvedValue({ button: 'ok', values: new Map() });
  expect(await get(AuthService).handleLoginError('a', new HttpFailure(status, data, ''))).toBe(answer);
  expect(show).toHaveBeenCalledWith(expect.objectContaining({ message }));
});

test.each([
  [true, 'CONFIRM_RESET_PASSWORD'],
  [false, 'ERROR_RESET_PASSWORD'],
])('who asks for her confirmation again reads whether it left: %s', async (sent, message) => {
  setUpShell();
  const auth = get(AuthService);
  vi.spyOn(auth, 'sendConfirmation').mockResolvedValue(sent);
  vi.spyOn(get(LoadingService), 'presentTranslated').mockReturnValue(() => undefined);
  const show = vi.spyOn(get(AlertService), 'show').mockResolvedValue({ button: 'ok', values: new Map() });
  await auth.handleLoginError('a', new HttpFailure(400, { error: 'email_not_confirmed' }, ''));
  expect(show).toHaveBeenLastCalledWith(expect.objectContaining({ message }));
});

test.each([
  ['_code_push', ['OK']],
  ['_code_push_adm', ['OK', 'SMS']],
  ['_code_selfpush', ['OK', 'SMS']],
  ['_adm', ['OK', 'SMS']],
  ['', ['OK']],
])('an unknown place, refused with "%s", offers %s', async (ending, buttons) => {
  setUpShell();
  const show = vi.spyOn(get(AlertService), 'show').mockResolvedValue(undefined);
  const failure = new HttpFailure(400, { error: `no_user_allows_from_this_ip${ending}` }, '');
  expect(await get(AuthService).handleLoginError('a', failure)).toBe('logout');
  const offered = buttons.map((text) => expect.objectContaining({ text }));
  expect(show).toHaveBeenCalledWith(expect.objectContaining({ buttons: offered }));
});

test.each([
  ['email_not_confirmed', 'CONFIRM_EMAIL_SENT'],
  ['no_user_allows_from_this_ip_code_push_adm', 'EMAIL_BLOCKED'],
])("a partner's sign-in, refused with %s, offers nothing that needs a user name", async (error, message) => {
  setUpShell();
  const show = vi.spyOn(get(AlertService), 'show').mockResolvedValue(undefined);
  await get(AuthService).handleLoginError('', new HttpFailure(400, { error }, ''));
  const buttons = [expect.objectContaining({ text: 'OK' })];
  expect(show).toHaveBeenCalledWith(expect.objectContaining({ message, buttons }));
});
