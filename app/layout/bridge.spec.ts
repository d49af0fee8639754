import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { FrameMessage, FrameWindow, MenuGroup } from '#bridge/messages';
import { roles } from '#domain/rules/roles';
import { Common } from '../common/common.ts';
import { ConfirmDialog } from '../common/confirmDialog.ts';
import { type EventName, events } from '../common/events.ts';
import { Navigation } from '../common/navigation.ts';
import { Database } from '../services/database.ts';
import { Security } from '../services/security.ts';
import { Bridge } from './bridge.ts';
import { Menus } from './menus.ts';
import { InstallationModal } from './modal/installationModal.ts';

const frame = window as FrameWindow;
const posted: FrameMessage[] = [];
const messages = (type?: FrameMessage['type']) => posted.filter((message) => !type || message.type === type);
const isOnline = signal(true);
let common: Common;
let atStart: readonly FrameMessage[];

beforeEach(() => {
  const parent = { postMessage: (message: FrameMessage) => posted.push(structuredClone(message)) };
  Object.defineProperty(window, 'parent', { value: parent, configurable: true });
  localStorage.clear();
  location.hash = '';
  isOnline.set(true);
  TestBed.configureTestingModule({
    providers: [{ provide: Database, useValue: { isOnline, isOfflineEnabled: signal(false) } }],
  });
  common = TestBed.inject(Common);
  TestBed.inject(Bridge);
  TestBed.tick();
  atStart = posted.splice(0);
});

const heard = (name: EventName, action: () => void): number => {
  let count = 0;
  TestBed.runInInjectionContext(() => common.on(name, () => count++));
  action();
  return count;
};

test.each([
  ['cancelFromShell', events.cancel],
  ['backFromShell', events.back],
  ['refreshFromShell', events.refresh],
  ['drawerButtonFromShell', events.drawer],
  ['frameActivateFromShell', events.frameActivated],
  ['multiSelectAllFromShell', events.multiSelectActionAll],
  ['multiSelectCancelFromShell', events.multiSelectActionCancel],
  ['multiSelectActionClickFromShell', events.multiSelectActionClick],
] as const)('%s reaches the screen', (command, event) =>
  expect(heard(event, () => frame[command]!())).toBe(1),
);

test('the save button works only while something has changed, and never offline', () => {
  const save = () => heard(events.save, () => frame.saveFromShell!());
  expect(save()).toBe(0);
  common.broadcast(events.hasChangesChanged, { hasChanges: true });
  expect(save()).toBe(1);
  isOnline.set(false);
  expect(save()).toBe(0);
  TestBed.tick();
  expect(messages('toggle_hasChanges')).toEqual([{ type: 'toggle_hasChanges', hasChanges: false }]);
});

test('a title that declares nothing else switches everything else off', () => {
  common.broadcast(events.appTitle, { title: 'Présence' });
  expect(posted).toEqual([
    { type: 'update_app_title', appTitle: 'Présence' },
    { type: 'toggle_showDrawerButton', showDrawerButton: false },
    { type: 'update_all_installation', all_installation: false },
    { type: 'toggle_showInstallationInEditMode', showInstallationInEditMode: false },
    { type: 'toggle_autosave', autosave: false },
  ]);
});

test.each([
  ['the menus come back after editing', { editMode: false }, 1],
  ['unless the screen says otherwise', { editMode: false, byPassShowMenu: true }, 0],
  ['and stay away while editing', { editMode: true }, 0],
])('%s', (_, data, expected) => {
  common.broadcast(events.editMode, data);
  expect(messages('toggle_showmenu')).toHaveLength(expected);
});

test('the end of a selection keeps the label that the screen gave', () => {
  const multiSelectActionLabel = 'Départs';
  common.broadcast(events.multiSelectActionMode, { multiSelectMode: true, multiSelectActionLabel });
  frame.multiSelectCancelFromShell!();
  expect(posted.at(-1)).toEqual({
    type: 'multi-select-action-mode',
    multiSelectMode: false,
    multiSelectActionLabel,
  });
});

test('a page that loads itself anew gives the menus back that a selection had hidden', () =>
  expect(atStart).toContainEqual({ type: 'multi-select-action-mode', multiSelectMode: false }));

test("a modal of the shell answers the call that opened it, not another one's", async () => {
  const picture = common.openShellModal('SelectPictureComponent', { options: {} });
  expect(messages('modal')).toMatchObject([{ name: 'SelectPictureComponent' }]);
  frame.modalClosedFromShell!({ modalName: 'MyAccountComponent', value: 'other' });
  frame.modalClosedFromShell!({ modalName: 'SelectPictureComponent', value: 'photo' });
  expect(await picture).toBe('photo');
});

test('the menus beside an open dialog rest until it is answered', async () => {
  const before = TestBed.inject(Navigation).current();
  const answered = TestBed.inject(ConfirmDialog).show('Retirer Léa du groupe ?');
  TestBed.tick();
  frame.navigateFromShell!('presence', '/presence');
  expect(TestBed.inject(Navigation).current()).toBe(before);
  document.querySelector<HTMLElement>('.cdk-overlay-container button')!.click();
  await answered;
  frame.navigateFromShell!('presence', '/presence');
  expect(TestBed.inject(Navigation).current().path).toBe('/presence');
});

test('an impatient second tap on the installation opens no second dialog', async () => {
  frame.changeInstallationFromShell!();
  frame.changeInstallationFromShell!();
  const dialogs = () => document.querySelectorAll('[role=dialog]').length;
  await vi.waitFor(() => expect(dialogs()).toBeGreaterThan(0), 5000);
  expect(dialogs()).toBe(1);
  document.querySelector<HTMLElement>('[aria-label=Fermer]')!.click();
  await vi.waitFor(() => expect(dialogs()).toBe(0));
});

test('a dialog that fills the page keeps the room of the menus when the screen behind it changes', async () => {
  const params = { installations: [], current: null };
  const closed = common.showUibModal(InstallationModal, params, { forceFullscreen: true });
  TestBed.tick();
  common.broadcast(events.editMode, { editMode: false });
  expect(messages('toggle_showmenu').at(-1)).toMatchObject({ showMenu: false });
  document.querySelector<HTMLElement>('[aria-label=Fermer]')!.click();
  await closed;
});

describe('menus', () => {
  let sent: readonly MenuGroup[];
  const group = (name: string) => sent.find((menu) => menu.name === name)!;
  const path = () => TestBed.inject(Navigation).current().path;

  beforeEach(() => {
    TestBed.inject(Security).user.update((user) => ({ ...user, roles: Object.values(roles) }));
    TestBed.inject(Menus).send();
    [{ routes: sent }] = messages('get-nav-routes') as FrameMessage<'get-nav-routes'>[];
    posted.length = 0;
  });

  test('an entry opens its screen, and the group comes back to it', () => {
    frame.navigateFromShell!('fa', '/signatures', group('Enfant'));
    expect(path()).toBe('/signatures');
    TestBed.tick();
    expect([localStorage['lastRoot'], localStorage['lastroute']]).toEqual(['Enfant', '/signatures']);
    frame.navigateFromShell!('presence', '/presence', group('Auj.'));
    frame.selectRootFromShell!(group('Enfant'));
    expect(path()).toBe('/signatures');
  });

  test('the entry of the open screen brings the frame back from a page of the shell', () => {
    frame.navigateFromShell!('presence', '/presence', group('Auj.'));
    TestBed.tick();
    frame.selectRootFromShell!(group('TV'));
    expect(messages('page')).toEqual([{ type: 'page', name: '@TVMessage' }]);
    expect([localStorage['lastRoot'], localStorage['lastroute']]).toEqual(['TV', '@TVMessage']);
    posted.length = 0;
    frame.navigateFromShell!('presence', '/presence', group('Auj.'));
    expect(messages()).toEqual([{ type: 'showInnerFrame' }]);
    expect([localStorage['lastRoot'], localStorage['lastroute']]).toEqual(['Auj.', '/presence']);

    frame.selectRootFromShell!(group('TV'));
    posted.length = 0;
    frame.selectRootFromShell!(group('Auj.'));
    expect(messages()).toEqual([{ type: 'showInnerFrame' }]);
  });

  test('a page of the shell gives way while something is asked, and to the screen that the answer opens', async () => {
    const places = () => {
      TestBed.tick();
      return messages().flatMap(({ type }) => (['page', 'showInnerFrame'].includes(type) ? [type] : []));
    };
    const answer = async (asked: Promise<unknown>) => {
      TestBed.tick();
      document.querySelector<HTMLElement>('.cdk-overlay-container button')!.click();
      await asked;
    };
    frame.selectRootFromShell!(group('TV'));
    const first = TestBed.inject(ConfirmDialog).show('Une nouvelle version est là.');
    expect(places()).toEqual(['page', 'showInnerFrame']);
    await answer(first);
    expect(places()).toEqual(['page', 'showInnerFrame', 'page']);
    frame.coverFromShell!(true);
    const second = TestBed.inject(ConfirmDialog).show('Voir les allergies ?');
    expect(places(), 'while a dialog of the shell is open').toHaveLength(3);
    expect(document.querySelector('.cdk-overlay-container button')).toBeNull();
    frame.coverFromShell!(false);
    await vi.waitFor(() => expect(places().at(-1)).toBe('showInnerFrame'));
    await answer(second);
    TestBed.inject(Navigation).go('/allergie');
    expect(places().at(-1)).toBe('showInnerFrame');
  });

  test.each([
    ['/table/allergie', 'fa-allergies'],
    ['/table/medicament', 'fa-prescription-bottle-alt'],
    ['/horaire', 'fa-calendar-alt'],
    ['/enfant/12', undefined],
  ])('%s has the icon of its own entry', (address, icon) => {
    TestBed.inject(Navigation).go(address);
    expect(TestBed.inject(Menus).icon()).toBe(icon);
  });

  test('the account has neither name nor group', () => {
    frame.navigateFromShell!(undefined, '/account');
    expect(path()).toBe('/account');
  });
});
