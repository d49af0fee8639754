/*
 * Runs Security against a stubbed fetch that answers from a table and records what it was asked.
 * Before each test the storage gets a session and the table gets answers that let a start-up
 * succeed; a test changes an entry before the call that will read it. The helper that starts a
 * test listens to the outcome events before it creates Security, so the events and the recorded
 * requests can be compared in order.
 */
import { TestBed } from '@angular/core/testing';
import { shareRenewals } from '#bridge/renewals';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { events } from '../common/events.ts';
import { Security } from './security.ts';

/**
 * An Error stands for a failed response, with the HTTP status as its message; any other value is
 * sent as JSON with status 200.
 */
type Answer = unknown | Error;

/** The server's answers by the end of the address; what it was asked. */
let answers: Record<string, Answer>;
let asked: { path: string; url: string; init: RequestInit }[];

beforeEach(() => {
  sessionStorage.clear();
  localStorage.clear();
  sessionStorage.setItem('refreshToken', 'old refresh');
  sessionStorage.setItem('accessToken', 'old');
  sessionStorage.setItem('module', 'AB12CD_7');
  // The lock runs its work at once and returns its result, so a renewal under it never waits for
  // another holder.
  vi.stubGlobal('navigator', {
    onLine: true,
    locks: { request: (_: string, work: () => unknown) => work() },
  });
  asked = [];
  answers = {
    Token: { access_token: 'new', refresh_token: 'new refresh', expires_in: 3600 },
    'Account/Roles': [{ id: 'a' }, { id: 'b' }],
    'Account/Installations': [{ id: 1, name: 'Les Papillons', ville: 'Laval', weekend: true }],
    'Account/userOption': { personneId: 'p1', id: 1, nom: 'Les Papillons', ville: 'Laval' },
    'Account/IsTolvanex': false,
    enfant_document_type_defaut: [{ enfant_document_type_id: 5 }],
    'Account/Logout': null,
  };
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    // An aborted request rejects here, before it is recorded, so `asked` holds only what was still
    // wanted.
    init.signal?.throwIfAborted();
    // The query is cut off first, so `…/Account/setInstallation?installationId=3` finds the entry
    // `Account/setInstallation`. An address without an entry keeps its full form and gets an empty
    // response.
    const path = Object.keys(answers).find((end) => url.split('?')[0]!.endsWith(end)) ?? url;
    asked.push({ path, url, init });
    const answer = answers[path];
    return answer instanceof Error
      ? new Response('{}', { status: Number(answer.message) })
      : new Response(JSON.stringify(answer));
  });
});
afterEach(() => vi.unstubAllGlobals());

/**
 * Only these four events are recorded: `progressStep`, which loading the user also broadcasts,
 * does not show in `told`.
 */
function start() {
  const told: string[] = [];
  const common = TestBed.inject(Common);
  const { loginCancelled, loginNoRoles, setAdapter, loggedOut } = events;
  for (const name of [loginCancelled, loginNoRoles, setAdapter, loggedOut] as const) {
    TestBed.runInInjectionContext(() => common.on(name, () => told.push(name)));
  }
  return { security: TestBed.inject(Security), told };
}

/**
 * Requests without an entry in `answers` are left out, so an expected list need not name them.
 */
const paths = () => asked.map(({ path }) => path).filter((path) => path in answers);

test('the session of the shell is renewed, then the user is known', async () => {
  const { security, told } = start();
  expect(await security.isTokenValid()).toBe(true);
  expect(told).toEqual(['event:auth-setAdapter']);
  expect(security.getSecurityHeaders()).toEqual({ Authorization: 'Bearer new', PrivateKey: 'AB12CD_7' });
  expect(String(asked[0].init.body)).toContain(
    'grant_type=refresh_token&refresh_token=old%20refresh&client_id=',
  );
  // The user is asked for only after the renewal, so the last request already carries the new
  // token.
  expect(asked.at(-1)!.init.headers).toMatchObject({ Authorization: 'Bearer new' });
  expect([security.getUserId(), security.getInstallationNom(), security.isOpenWeekend()]).toEqual([
    'p1',
    'Les Papillons',
    true,
  ]);
  // The client uses type 5 only; one match among 4 and 5 is enough.
  expect(security.isDocEnfantActivated([4, 5])).toBe(true);
});

// Each change is a function because it must run after `beforeEach` has filled the storage and the
// answers. Only the first two cases sign out: without roles, or when they fail to load, the
// session itself is still good. The other questions about the user wait for the roles, so those
// lists end at `Account/Roles`.
test.each([
  ['no session', () => sessionStorage.clear(), ['Account/Logout'], ['loginCancelled', 'logout']],
  [
    'a refused renewal',
    () => (answers['Token'] = Error('400')),
    ['Token', 'Account/Logout'],
    ['loginCancelled', 'logout'],
  ],
  [
    'a user without any role',
    () => (answers['Account/Roles'] = []),
    ['Token', 'Account/Roles'],
    ['loginNoRoles'],
  ],
  [
    'roles that fail',
    () => (answers['Account/Roles'] = Error('500')),
    ['Token', 'Account/Roles'],
    ['loginCancelled'],
  ],
])('start-up with %s', async (_, change, expected, events) => {
  change();
  const { security, told } = start();
  await security.isTokenValid();
  // The sign-out is not awaited by `isTokenValid`, so its event can come after the call has
  // returned.
  await vi.waitFor(() => expect(told).toEqual(events.map((name) => `event:auth-${name}`)));
  expect(paths()).toEqual(expected);
});

test('the user is known before a session that is new has been renewed', async () => {
  const { security, told } = start();
  const renewal = Promise.withResolvers<void>();
  // Taken before the second stub replaces it; read inside that stub, it would be the stub itself
  // and call itself without end.
  const answer = globalThis.fetch;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (url.endsWith('Token')) await renewal.promise;
    return answer(url, init);
  });
  const isValid = security.isTokenValid(true);
  await vi.waitFor(() => expect(told).toEqual(['event:auth-setAdapter']));
  expect(security.getUserId()).toBe('p1');
  // Released only now: `isTokenValid` awaits the renewal before it returns, so awaiting it any
  // earlier would hang.
  renewal.resolve();
  expect([await isValid, security.getAccessToken()]).toEqual([true, 'new']);
});

test('a server that is away while the token is due ends no session, and nobody is asked under the lock', async () => {
  const { security, told } = start();
  answers['Token'] = Error('503');
  // Unlike the 400 at start-up, which leads to a sign-out, a 503 rejects with its status and
  // leaves the refresh token as it was.
  await expect(security.refreshToken()).rejects.toMatchObject({ status: 503 });
  expect(told).toEqual([]);
  expect(security.getRefreshToken()).toBe('old refresh');
});

test('a token that another tab has renewed is taken over', async () => {
  const { security } = start();
  sessionStorage.setItem('refreshToken', 'ours');
  const tellFrom = shareRenewals(() => undefined);
  // The expiry is in milliseconds, one hour ahead, so the token taken over is not about to expire.
  const renewal = { accessToken: 'theirs', refreshToken: 'their refresh', expiry: Date.now() + 3_600_000 };
  tellFrom({ ...renewal, replaced: "somebody else's" });
  tellFrom({ ...renewal, replaced: 'ours' });
  await vi.waitFor(() => expect(security.getRefreshToken()).toBe('their refresh'));
  expect([security.getAccessToken(), security.isAccessTokenAboutToExpired()]).toEqual(['theirs', false]);
});

test('a failed check of the maker’s staff keeps nobody out', async () => {
  // This question alone turns its failure into false; otherwise it would fail the whole group and
  // give `loginCancelled`.
  answers['Account/IsTolvanex'] = Error('500');
  const { security, told } = start();
  await security.isTokenValid();
  expect(told).toEqual(['event:auth-setAdapter']);
  expect(security.isTolvanex()).toBe(false);
});

test('two requests to sign out make one', async () => {
  const { security, told } = start();
  security.logout();
  security.logout();
  // The local session is cleared before this event is broadcast, so the access token can be
  // checked right after it.
  await vi.waitFor(() => expect(told).toEqual(['event:auth-logout']));
  expect(paths()).toEqual(['Account/Logout']);
  expect(security.getAccessToken()).toBeNull();
});

test('what was stored is there again without a connection', async () => {
  const { security } = start();
  await security.isTokenValid();
  // Replaces the user in memory with the stored one, so the checks below read what the start-up
  // has stored.
  await security.readAllParams();
  expect([
    security.isUserInRole('b'),
    security.isUserInRole('c'),
    security.isUserInRoles(['c', 'a']),
  ]).toEqual([true, false, true]);
  expect(security.isUserInRoles([]) && security.isUserInRoles()).toBe(true);
  expect(security.getInstallationId()).toBe(1);
});

test('a network that is gone keeps nobody in the installation that she leaves; the server hears of the last one', async () => {
  const { security } = start();
  await security.isTokenValid();
  // Faked before the first change of installation, so that the waits between tries run on the
  // test's clock.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  try {
    answers['Account/setInstallation'] = new Error('503');
    await security.updateInstallation(2, 'Du Parc', 'Laval');
    // Choosing 3 aborts what is still being told of 2; the screen's choice stands although the
    // server has refused both.
    await security.updateInstallation(3, 'Du Lac', 'Laval');
    expect(security.getInstallationNom()).toBe('Du Lac');
    answers['Account/setInstallation'] = null;
    // Forgets the failed tries, so that only what arrives during the next minute counts.
    asked = [];
    await vi.advanceTimersByTimeAsync(60_000);
    expect(asked.map(({ url }) => /installationId=\d/.exec(url)?.[0])).toEqual(['installationId=3']);
  } finally {
    vi.useRealTimers();
  }
});

test('an installation that is added or renamed can be chosen at once; an archived one is left', async () => {
  const { security } = start();
  await security.getUserInfoRemote();
  const site = (id: number, name: string) => ({ id, name, ville: 'Laval', weekend: false });
  answers['Account/Installations'] = [site(2, 'Du Parc'), site(1, 'Les Monarques')];
  await security.refreshInstallations();
  expect(security.getInstallations().map(({ nom }) => nom)).toEqual(['Du Parc', 'Les Monarques']);
  // Installation 1 stays the current one by its id, although it is now second in the list, and
  // takes its new name.
  expect(security.getInstallationNom()).toBe('Les Monarques');
  answers['Account/Installations'] = [site(2, 'Du Parc')];
  await security.refreshInstallations();
  // Installation 1 is no longer listed, so the first of the list becomes the current one.
  expect(security.getInstallationNom()).toBe('Du Parc');
});

test('nothing stored gives a user without anything', async () => {
  const { security } = start();
  await security.readAllParams();
  expect([security.getInstallations(), security.getInstallationId(), security.isWithoutRole()]).toEqual([
    [],
    null,
    true,
  ]);
});

describe('in the desktop host', () => {
  const postMessage = vi.fn();
  // Runs after the outer `beforeEach`; the outer `afterEach` removes these stubs too.
  beforeEach(() => {
    vi.stubGlobal('device', { platform: 'desktop' });
    vi.stubGlobal('parent', { postMessage });
  });

  test('a view opens with the session that it needs', async () => {
    localStorage.setItem('deviceId', 'd1');
    sessionStorage.setItem('personneType', '3');
    sessionStorage.setItem('clientType', '1');
    const { security } = start();
    await security.callDesktopIntegration('#PuceView');
    // The last field is the user name; none is stored here, so the message ends with the semicolon
    // before it.
    const message = `:open#PuceView;old refresh;AB12CD_7;3;1;${config.client_id};d1;`;
    expect(postMessage).toHaveBeenCalledWith({ type: 'webview_post_message', message }, location.origin);
  });
});
