import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { currentDevice } from '#bridge/device';
import {
  type FrameMessage,
  type MenuGroup,
  type MenuRoute,
  type MessageFields,
  type MessageType,
  type OfflineParam,
  type ShellCommands,
  type ShellPageName,
} from '#bridge/messages';
import { media } from '#kit/media/media';
import { AlertService } from '../../core/alert.ts';
import { AuthService } from '../../core/auth.ts';
import { AppConfig } from '../../core/config.ts';
import { closeDialogs, closeTopDialog } from '../../core/dialogs/open.ts';
import { EventBus } from '../../core/eventBus.ts';
import { FileService } from '../../core/files.ts';
import { frameWindow, isFrameCovered } from '../../core/frame.ts';
import { ModalService } from '../../core/modal.ts';
import { android, ios, nativePlatform } from '../../core/platform.ts';
import { StorageService } from '../../core/storage.ts';
import { Unsaved } from '../../core/unsaved.ts';
import { openBrowser } from '../parts/browser.ts';

/** What the management application has said of its menus and of the screen that it shows. */
interface FrameState {
  /** None until the first menus have arrived: placeholders stand in their place. */
  readonly routes?: readonly MenuGroup[];
  readonly showMenu: boolean;
  /** Without the menus, a header with the logo only. */
  readonly showEmptyHeader: boolean;
  /** Refreshing and changing the installation are offered while the frame shows. */
  readonly showInnerFrame: boolean;
  /** The page of the shell that takes the frame's place. */
  readonly activePage?: ShellPageName;
  readonly appTitle: string;
  /** Of the page of the shell that opened last. */
  readonly pageTitle: string;
  readonly installationName: string;
  readonly allInstallation: boolean;
  readonly showInstallationInEditMode: boolean;
  readonly editMode: boolean;
  readonly hideBackButton: boolean;
  readonly hasChanges: boolean;
  readonly autosave: boolean;
  readonly disableSave: boolean;
  readonly showDrawerButton: boolean;
  /** A dialog of the frame is open. */
  readonly isCovered: boolean;
  readonly multiSelectMode: boolean;
  readonly multiSelectActionLabel: string;
  readonly offlineParam?: OfflineParam;
}

const signedOut: FrameState = {
  showMenu: true,
  showEmptyHeader: false,
  showInnerFrame: false,
  appTitle: '',
  pageTitle: '',
  installationName: '',
  allInstallation: false,
  showInstallationInEditMode: false,
  editMode: false,
  hideBackButton: false,
  hasChanges: false,
  autosave: false,
  disableSave: false,
  showDrawerButton: false,
  isCovered: false,
  multiSelectMode: false,
  multiSelectActionLabel: '',
};

/** An entry of a menu bar. */
export interface Tab {
  readonly label: string;
  readonly icon?: string;
  readonly selected: boolean;
  readonly choose: () => void;
}

/** The shell's one bridge to the management application in its frame, and what the menus around it draw. */
@Injectable({ providedIn: 'root' })
export class FrameService {
  private readonly alerts = inject(AlertService);
  private readonly auth = inject(AuthService);
  private readonly config = inject(AppConfig);
  private readonly events = inject(EventBus);
  private readonly files = inject(FileService);
  private readonly modals = inject(ModalService);
  private readonly storage = inject(StorageService);
  private readonly unsaved = inject(Unsaved);

  private readonly said = signal(signedOut);
  /** As the menus draw it: a page of the shell has its own title, and no buttons of the screen that it hides. */
  readonly state = computed<FrameState>(() => {
    const said = this.said();
    if (!said.activePage) return said;
    const appTitle = said.pageTitle || said.appTitle;
    return { ...said, appTitle, editMode: false, multiSelectMode: false };
  });
  /** Where the frame is: its address, and the name of that address's menu group. */
  readonly lastRoute = signal(this.storage.last_route());
  private readonly lastRoot = signal(this.storage.last_root());
  private readonly translate = inject(TranslateService);
  readonly isOnline = signal(true);
  /** The screen that opens as soon as it can. */
  private awaited?: string;

  private readonly wide = media('(width >= 1100px)');
  private readonly flat = media('(height < 500px) and (orientation: landscape)');
  /** Phones and tablets have the phone layout whatever their width. */
  readonly mobile = computed(() => !this.wide() || nativePlatform());
  /** A phone held sideways has one thin bar; the groups of the menus stand in the side menu. */
  readonly isFlat = computed(() => this.mobile() && this.flat());
  readonly newMenuMobileDefinition = computed(() => this.storage.newMenu() === 'true');

  readonly activeTopMenu = computed<MenuGroup | undefined>(() => {
    const groups = this.state().routes ?? [];
    return groups.find(({ name }) => name === this.lastRoot()) ?? groups[0];
  });
  readonly groupTabs = computed<readonly Tab[]>(() =>
    (this.state().routes ?? []).map((group) => ({
      label: group.name,
      icon: group.iconClass,
      selected: group.name === this.activeTopMenu()?.name,
      choose: () => this.selectTopMenu(group),
    })),
  );
  readonly routeTabs = computed<readonly Tab[]>(() => {
    const group = this.activeTopMenu();
    return (group?.navRoutes ?? []).map((route) => ({
      label: route.config.title ?? '',
      icon: route.config.settings.iconClass,
      selected: isSelectedMenu(route.url, this.lastRoute()),
      choose: () => this.navigate(route, group),
    }));
  });
  readonly showOfflineButton = computed(() => {
    const { isOfflineEnabled, showOfflineMode } = this.state().offlineParam ?? {};
    return !!isOfflineEnabled && !!showOfflineMode;
  });

  constructor() {
    window.addEventListener('message', (event) => this.receive(event));
    window.addEventListener('storage', (event) => this.keepTokens(event));
    this.events.subscribe('internal_logout', () => this.forget());
    this.events.subscribe('open_screen', (url) => this.openScreen(url));
    this.events.subscribe('show_work', () => {
      closeDialogs();
      this.showFrame();
    });
    effect(() => {
      if (!isFrameCovered()) untracked(() => this.openAwaited());
    });
    void this.readOnline();
  }

  /** The next user must see neither the menus nor the unsaved screen of this one. */
  private forget(): void {
    this.awaited = undefined;
    this.unsaved.forget();
    this.said.set(signedOut);
    this.lastRoute.set('');
    this.lastRoot.set('');
  }

  private readonly handlers: {
    readonly [T in MessageType]: (fields: MessageFields[T]) => void;
  } = {
    modal: ({ name, params, css, backdropDismiss }) =>
      void this.modals.openByName(name, params, css, backdropDismiss),
    page: ({ name }) => this.moved({ showInnerFrame: false, activePage: name }),
    showInnerFrame: () => this.moved({ showInnerFrame: true, activePage: undefined }),
    close_dialog: closeTopDialog,
    'online-toggled': () => void this.readOnline(),
    logout: ({ unsaved, isAsked }) => {
      if (!isAsked) this.auth.keepUnsaved(unsaved);
      this.events.publish('internal_logout', isAsked ? 'asked' : undefined);
    },
    'without-role': () => this.change({ showMenu: false }),
    'get-nav-routes': ({ routes }) => {
      if (routes.length && !this.state().routes) void this.unsaved.reopen();
      if (routes.length || this.state().routes) this.change({ routes });
      if (routes.length) this.openAwaited();
    },
    offline_param: ({ offlineParam }) => this.change({ offlineParam }),
    update_all_installation: ({ all_installation }) => this.change({ allInstallation: all_installation }),
    update_installation_name: ({ name }) => this.change({ installationName: name }),
    update_app_title: ({ appTitle }) => {
      this.change({ appTitle });
      this.sendOptions();
    },
    'multi-select-action-mode': ({ multiSelectMode, multiSelectActionLabel = '' }) =>
      this.change({ multiSelectMode, multiSelectActionLabel }),
    toggle_edit_mode: ({ editMode, hideBackButton = false }) =>
      this.change({ editMode, hideBackButton, ...(editMode && { showMenu: true }) }),
    toggle_showmenu: ({ showMenu, showEmptyHeader = false }) => this.change({ showMenu, showEmptyHeader }),
    toggle_dialog: ({ open }) => {
      this.change({ isCovered: open });
      this.openAwaited();
    },
    toggle_hasChanges: ({ hasChanges }) => this.change({ hasChanges }),
    toggle_autosave: ({ autosave }) => this.change({ autosave }),
    toggle_disableSave: ({ disableSave }) => this.change({ disableSave }),
    toggle_showDrawerButton: ({ showDrawerButton }) => this.change({ showDrawerButton }),
    toggle_showInstallationInEditMode: ({ showInstallationInEditMode }) =>
      this.change({ showInstallationInEditMode }),
    'browser-open': ({ url }) => openBrowser(url),
    'download-open-file': (download) => void this.files.downloadFile(download),
    webview_post_message: ({ message }) => currentDevice()?.postMessage?.(message),
  };

  /** Listens to the frame alone: any other window or origin could sign the user out or open pages. */
  private receive({ source, origin, data }: MessageEvent<FrameMessage | null>): void {
    if (!source || source !== frameWindow() || origin !== location.origin || !data) return;
    if (!Object.hasOwn(this.handlers, data.type)) return;
    (this.handlers[data.type] as (fields: FrameMessage) => void)(data);
  }

  /** The frame writes where it is before it says that it has moved. */
  private moved(change: Partial<FrameState>): void {
    this.lastRoute.set(this.storage.last_route());
    this.lastRoot.set(this.storage.last_root());
    this.change(change);
  }

  private keepTokens({ storageArea, key, newValue }: StorageEvent): void {
    if (storageArea !== sessionStorage || !newValue || !this.storage.refresh_token()) return;
    if (key === 'accessToken') void this.storage.token.set(newValue);
    if (key === 'refreshToken') void this.storage.refresh_token.set(newValue);
  }

  private async readOnline(): Promise<void> {
    this.isOnline.set(await this.storage.isOnline());
  }

  private change(change: Partial<FrameState>): void {
    this.said.update((state) => ({ ...state, ...change }));
  }

  /** Calls a function of the frame, which has none while it loads. */
  private call<N extends keyof ShellCommands>(name: N, ...args: Parameters<ShellCommands[N]>): void {
    const command = frameWindow()?.[name] as ((...args: Parameters<ShellCommands[N]>) => void) | undefined;
    command?.(...args);
  }

  /** On a phone the frame follows to a screen of the group; on a desktop only the bar of its entries changes. */
  selectTopMenu(group: MenuGroup): void {
    this.lastRoot.set(group.name);
    if (this.mobile()) this.call('selectRootFromShell', group);
  }

  navigate({ name, url }: MenuRoute, group?: MenuGroup): void {
    this.call('navigateFromShell', name, url, group);
    this.sendOptions();
  }

  /** From a page of the shell back to the screen that it hides. */
  showFrame(): void {
    if (this.state().activePage)
      this.call('navigateFromShell', undefined, frameWindow()?.location.hash.slice(2));
  }

  account(): void {
    this.call('navigateFromShell', undefined, '/account');
  }

  private openScreen(url: string): void {
    this.awaited = url;
    this.openAwaited();
  }

  /** A tapped notification may start the application, or meet a dialog: its screen opens with the menus, or after the answer. */
  private openAwaited(): void {
    const { awaited: url } = this;
    const { routes, isCovered } = this.state();
    if (!url || !routes || isCovered || isFrameCovered() || !frameWindow()?.navigateFromShell) return;
    this.awaited = undefined;
    if (!url.startsWith('@')) return this.call('navigateFromShell', undefined, url);
    const group = routes.find(({ navRoutes }) => navRoutes.some((route) => route.url === url));
    if (group) this.call('navigateFromShell', url, url, group);
  }

  private sendOptions(): void {
    this.call('sendOptionsFromShell', { isIos: ios(), isAndroid: android() });
  }

  readonly showOfflineDialog = () => this.call('showOfflineDialogFromShell');
  readonly back = () => this.call('backFromShell');
  readonly save = () => this.call('saveFromShell');
  readonly cancel = () => this.call('cancelFromShell');
  readonly multiSelectAll = () => this.call('multiSelectAllFromShell');
  readonly multiSelectCancel = () => this.call('multiSelectCancelFromShell');
  readonly multiSelectActionClick = () => this.call('multiSelectActionClickFromShell');
  readonly drawerButton = () => this.call('drawerButtonFromShell');
  readonly openInstallations = () => this.call('changeInstallationFromShell');
  readonly refresh = () => this.call('refreshFromShell');
  readonly frameActivated = () => this.call('frameActivateFromShell');

  /** The shell's own pages name themselves. */
  setTitle(pageTitle: string): void {
    this.change({ pageTitle });
  }

  help(): void {
    openBrowser(this.config.environment.links.support);
  }

  async logout(): Promise<void> {
    const { hasChanges, offlineParam } = this.state();
    // Without a connection, the device keeps them.
    const isLosing = (hasChanges && offlineParam?.isOnline !== false) || !!this.unsaved.text();
    const warnings = [
      ...(isLosing ? ['LOGOUT_LOSES_CHANGES'] : []),
      ...(offlineParam?.hasLocalChanges ? ['LOGOUT_KEEPS_OFFLINE'] : []),
    ];
    const answer = await this.alerts.show({
      header: 'LOGOUT_CONFIRM',
      message: warnings.map((key) => this.translate.instant(key) as string).join('\n'),
      fields: [{ name: 'everywhere', type: 'checkbox', label: 'LOGOUT_EVERYWHERE' }],
      buttons: [
        { id: 'logout', text: 'LOGOUT' },
        { id: 'cancel', text: 'CANCEL', role: 'cancel' },
      ],
    });
    if (answer?.button !== 'logout') return;
    if (answer.values.get('everywhere') && !(await this.auth.logoutEverywhere())) return;
    this.events.publish('internal_logout', 'asked');
  }
}

/** Whether a menu entry is the current one: an address with parameters marks none, but for the analysis. */
export function isSelectedMenu(url: string, lastRoute: string): boolean {
  const segments = lastRoute.slice(1).split('/');
  if (segments.length === 1) return !!lastRoute && url === lastRoute;
  return segments[0] === 'stats' && url === '/analyse';
}
