import { TestBed } from '@angular/core/testing';
import { type FrameMessage, type MenuGroup, frameId } from '#bridge/messages';
import { writeStored } from '#bridge/storage';
import { UnsavedText } from '#bridge/unsaved';
import { EventBus } from '../../core/eventBus.ts';
import { setUpShell } from '../../core/testing.ts';
import { Unsaved } from '../../core/unsaved.ts';
import { FrameService, isSelectedMenu } from './frameService.ts';
import { cover, frameAddress } from '../../core/frame.ts';

const route = (name: string) => ({ name, url: `/${name}`, config: { title: name, settings: {} } });
const group = (id: number, name: string, ...routes: string[]): MenuGroup => {
  const entries = routes.map(route);
  return { id, name, order: id, navRoutes: entries, routes: entries };
};
const menus = [group(1, 'Auj.', 'presence', 'allergie'), group(2, 'Enfant', 'liste')];

let service: FrameService;
let frame: Window;

beforeEach(() => {
  setUpShell();
  document.body.innerHTML = `<iframe id="${frameId}"></iframe>`;
  frame = (document.getElementById(frameId) as HTMLIFrameElement).contentWindow!;
  service = TestBed.inject(FrameService);
});

const post = (data: FrameMessage, source: Window = frame, origin = location.origin) =>
  window.dispatchEvent(new MessageEvent('message', { data, source, origin }));

test('only the frame itself is listened to, and only at our own origin', () => {
  const signedOut = vi.fn();
  TestBed.runInInjectionContext(() => TestBed.inject(EventBus).subscribe('internal_logout', signedOut));
  post({ type: 'logout', logout: true }, window);
  post({ type: 'logout', logout: true }, frame, 'https://ailleurs.example');
  expect(signedOut).not.toHaveBeenCalled();
  post({ type: 'logout', logout: true });
  expect(signedOut).toHaveBeenCalledOnce();
});

test('the menus follow the screen of the frame; an unknown group means the first', () => {
  post({ type: 'get-nav-routes', routes: menus });
  expect(service.activeTopMenu()?.name).toBe('Auj.');
  writeStored('lastRoot', 'Enfant');
  writeStored('lastroute', '/liste');
  post({ type: 'showInnerFrame' });
  expect(service.activeTopMenu()?.name).toBe('Enfant');
  expect(service.routeTabs().map(({ label, selected }) => [label, selected])).toEqual([['liste', true]]);
});

test('the menus of one user are not shown to the next', () => {
  post({ type: 'get-nav-routes', routes: menus });
  post({ type: 'toggle_edit_mode', editMode: true });
  TestBed.inject(EventBus).publish('internal_logout');
  expect([service.groupTabs(), service.state().editMode]).toEqual([[], false]);
});

test('what one user has left unsaved is not given to the next', async () => {
  writeStored('module', 'lea');
  await new UnsavedText('shell').keep(JSON.stringify({ page: '@TVMenu', changes: 'Soupe' }), 'lea');
  const unsaved = TestBed.inject(Unsaved);
  post({ type: 'get-nav-routes', routes: menus });
  await vi.waitFor(() => expect(unsaved.text()).toContain('Soupe'));
  TestBed.inject(EventBus).publish('internal_logout');
  expect(unsaved.giveBack('@TVMenu')).toBeUndefined();
});

test('editing brings the menus back, the end of editing leaves them as they are', () => {
  post({ type: 'toggle_showmenu', showMenu: false, showEmptyHeader: true });
  post({ type: 'toggle_edit_mode', editMode: false });
  expect(service.state().showMenu).toBe(false);
  post({ type: 'toggle_edit_mode', editMode: true });
  expect(service.state().showMenu).toBe(true);
  post({ type: 'toggle_showmenu', showMenu: false });
  expect(service.state().showEmptyHeader).toBe(false);
});

test('a command reaches the frame once it has loaded', () => {
  service.navigate(menus[1].routes[0], menus[1]);
  const navigateFromShell = vi.fn();
  const sendOptionsFromShell = vi.fn();
  Object.assign(frame, { navigateFromShell, sendOptionsFromShell });
  service.navigate(menus[1].routes[0], menus[1]);
  expect(navigateFromShell).toHaveBeenCalledExactlyOnceWith('liste', '/liste', menus[1]);
  expect(sendOptionsFromShell).toHaveBeenCalledWith({ isIos: false, isAndroid: false });
});

test('the side menu leads from a TV page back to the screen behind it', () => {
  const navigateFromShell = vi.fn();
  Object.assign(frame, { navigateFromShell });
  frame.location.hash = '#!/presence';
  service.showFrame();
  expect(navigateFromShell).not.toHaveBeenCalled();
  post({ type: 'page', name: '@TVMessage' });
  service.showFrame();
  expect(navigateFromShell).toHaveBeenCalledExactlyOnceWith(undefined, '/presence');
});

test('a TV page has its own title and none of the buttons of the screen behind it, which finds its own again', () => {
  const drawn = () => [service.state().appTitle, service.state().multiSelectMode];
  post({ type: 'update_app_title', appTitle: 'Présence' });
  post({ type: 'multi-select-action-mode', multiSelectMode: true, multiSelectActionLabel: 'Déplacer' });
  post({ type: 'page', name: '@TVMenu' });
  service.setTitle('Menus');
  expect(drawn()).toEqual(['Menus', false]);
  post({ type: 'showInnerFrame' });
  expect(drawn()).toEqual(['Présence', true]);
});

test('the screen of a tapped notification waits for the menus, and for the answer to an open dialog', () => {
  const navigateFromShell = vi.fn();
  Object.assign(frame, { navigateFromShell });
  const tap = (url: string) => TestBed.inject(EventBus).publish('open_screen', url);
  tap('/journal/1');
  expect(navigateFromShell).not.toHaveBeenCalled();
  post({ type: 'get-nav-routes', routes: menus });
  expect(navigateFromShell).toHaveBeenLastCalledWith(undefined, '/journal/1');
  post({ type: 'toggle_dialog', open: true });
  tap('/journal/2');
  expect(navigateFromShell).toHaveBeenCalledOnce();
  post({ type: 'toggle_dialog', open: false });
  post({ type: 'toggle_dialog', open: false });
  expect(navigateFromShell.mock.calls.slice(1)).toEqual([[undefined, '/journal/2']]);
  cover(1);
  tap('/journal/3');
  expect(navigateFromShell).toHaveBeenCalledTimes(2);
  cover(-1);
  TestBed.tick();
  expect(navigateFromShell).toHaveBeenLastCalledWith(undefined, '/journal/3');
});

test.each([
  ['/presence', '/presence', true],
  ['/presence', '/presence/2026-09-01', false],
  ['@TVPhoto', '@TVPhoto', true],
  ['/analyse', '/stats/2026/9', true],
  ['/presence', '', false],
])('the entry %s at %s: %s', (url, lastRoute, expected) =>
  expect(isSelectedMenu(url, lastRoute)).toBe(expected),
);

test.each([
  ['/presence', 'assets/sub/index.html#!/presence'],
  ['@TVPhoto', 'assets/sub/index.html#!/'],
  ['', 'assets/sub/index.html#!/'],
])('after %s the frame opens %s', (lastRoute, expected) => expect(frameAddress(lastRoute)).toBe(expected));
