import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type Awaited, type FrameMessage, waitingFrame } from '#bridge/messages';
import { roles } from '#domain/rules/roles';
import { Common } from '../common/common.ts';
import { type EventName, events } from '../common/events.ts';
import { Navigation } from '../common/navigation.ts';
import { Database } from '../services/database.ts';
import { Datacontext } from '../services/datacontext.ts';
import { NetworkManager } from '../services/networkManager.ts';
import { Security } from '../services/security.ts';
import { SCREENS } from './screen.ts';
import { Session } from './session.ts';

const posted: FrameMessage[] = [];
const types = () => posted.map(({ type }) => type);
const isOnline = signal(true);
const isTokenValid = vi.fn();
const http = vi.fn();
// A moment after a start the page reads its other screens and files: these tests have ended by then.
beforeAll(() => void vi.useFakeTimers({ toFake: ['setTimeout'] }));
afterAll(() => void vi.useRealTimers());

/** Starts the frame with a session that the shell left; `held` are the roles that the server lists. */
function start(held: readonly string[] | null = Object.values(roles), address = '#!/') {
  posted.length = 0;
  localStorage.clear();
  location.hash = address;
  const parent = { postMessage: (message: FrameMessage) => posted.push(structuredClone(message)) };
  Object.defineProperty(window, 'parent', { value: parent, configurable: true });
  isTokenValid.mockClear();
  http.mockReset().mockResolvedValue({ data: null });
  TestBed.configureTestingModule({
    providers: [
      {
        provide: Database,
        useValue: {
          isOnline,
          isDatabaseLoaded: signal(true),
          isOfflineEnabled: signal(false),
          hasLocalChanges: async () => false,
        },
      },
      {
        provide: Datacontext,
        useValue: {
          whenReady: Promise.resolve(),
          prepare: async () => undefined,
          primeCards: async () => undefined,
          readAhead: async () => undefined,
        },
      },
      { provide: NetworkManager, useValue: { http } },
      { provide: SCREENS, useValue: {} },
    ],
  });
  const security = TestBed.inject(Security);
  Object.assign(security, { isTokenValid });
  security.user.update((user) => ({ ...user, roles: held }));
  const common = TestBed.inject(Common);
  const heard: EventName[] = [];
  TestBed.runInInjectionContext(() =>
    common.on(events.loadOfflineEntity, () => heard.push(events.loadOfflineEntity)),
  );
  return {
    session: TestBed.inject(Session),
    security,
    common,
    heard,
    path: () => TestBed.inject(Navigation).current().path,
  };
}

test('online: the session is renewed, then the menus go out and the first screen opens', () => {
  isOnline.set(true);
  const { session, security, common, path } = start();
  expect([session.state(), isTokenValid.mock.calls.length]).toEqual(['starting', 1]);
  const entries = history.length;
  common.broadcast(events.loginConfirmed);
  expect([session.state(), security.isLoggedIn(), path()]).toEqual(['open', true, '/accueil']);
  // "Back" leads out of the application.
  expect(history.length).toBe(entries);
  expect(types()).toContain('get-nav-routes');
});

test('behind the sign-in it waits for a session, and with the menus for the profile', () => {
  isOnline.set(true);
  const element = document.createElement('iframe');
  const { attribute, event } = waitingFrame;
  const isNow = (awaited: Awaited | '') => {
    element.setAttribute(attribute, awaited);
    dispatchEvent(new Event(event));
  };
  vi.spyOn(window, 'frameElement', 'get').mockReturnValue(element);
  isNow('session');
  const { session, common } = start();
  expect(isTokenValid).not.toHaveBeenCalled();
  isNow('profile');
  expect(isTokenValid.mock.calls).toEqual([[true]]);
  common.broadcast(events.loginConfirmed);
  expect(session.state()).toBe('starting');
  isNow('');
  expect(session.state()).toBe('open');
  vi.restoreAllMocks();
});

test('the screen of the last visit stays', () => {
  const { common, path } = start(undefined, '#!/enfant/12');
  common.broadcast(events.loginConfirmed);
  expect(path()).toBe('/enfant/12');
});

test('who looks after the TV screens alone begins with their first page', () => {
  const { common } = start([roles.tv]);
  common.broadcast(events.loginConfirmed);
  expect(posted.at(-1)).toEqual({ type: 'page', name: '@TVMessage' });
});

test('an address that is chosen just as the session opens is not overwritten', async () => {
  const { common, path } = start();
  location.hash = '#!/enfant/12';
  common.broadcast(events.loginConfirmed);
  await vi.waitUntil(() => path() === '/enfant/12');
});

test('without any role there are no menus and no screen', () => {
  const { session, common } = start(null);
  common.broadcast(events.loginNoRoles);
  expect(session.state()).toBe('noRole');
  expect(posted).toContainEqual({ type: 'toggle_showmenu', showMenu: false, showEmptyHeader: true });
  expect(types()).not.toContain('get-nav-routes');
});

test('the end of the session reaches the shell, which forgets the last screen', () => {
  const { common } = start(undefined, '#!/presence');
  TestBed.tick();
  common.broadcast(events.loggedOut);
  expect(posted.at(-1)).toEqual({ type: 'logout', logout: true });
  expect([localStorage['lastroute'], localStorage['lastRoot']]).toEqual([undefined, undefined]);
});

describe('offline', () => {
  beforeEach(() => isOnline.set(false));

  test('the device answers for the server, with the entries that work without it', () => {
    const { session, common, heard, path } = start();
    expect([heard, isTokenValid.mock.calls.length, http.mock.calls.length]).toEqual([
      [events.loadOfflineEntity],
      0,
      0,
    ]);
    common.broadcast(events.localEntityLoaded, { loaded: true, hasChanges: true });
    expect([session.state(), path()]).toEqual(['open', '/presence']);
  });

  test('without a local copy a screen says what to do', () => {
    const { common, path } = start();
    common.broadcast(events.localEntityLoaded, { loaded: false, hasChanges: false });
    expect(path()).toBe('/offline');
  });

  test('back online the session is renewed before anything else', () => {
    const { session, common } = start();
    isOnline.set(true);
    common.broadcast(events.onlineToggled);
    expect([session.state(), isTokenValid.mock.calls.length]).toEqual(['starting', 1]);
  });
});
