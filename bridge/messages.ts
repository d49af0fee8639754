/**
 * What the management application, in its frame, and the shell around it say to each other.
 * The frame posts messages to its parent; the shell calls functions that the frame defines on its window.
 */

/** Id of the frame's element in the shell's page. */
export const frameId = 'innerFrame';

/**
 * The frame may start behind the sign-in. The attribute of its element names what is still to come: "session", then
 * "profile" while the shell only completes the user's one profile. The event tells the frame's window of each step.
 */
export const waitingFrame = { attribute: 'data-waiting', event: 'waited' } as const;
export type Awaited = 'session' | 'profile';

/** On the root element of the frame's document, as soon as its script runs. */
export const startedMark = 'data-started';

/** An entry of a menu, as the shell reads it. A name with "#", "@" or "!" opens no screen: see `ShellCommands`. */
export interface MenuRoute {
  readonly name: string;
  readonly url: string;
  readonly config: { readonly title?: string; readonly settings: { readonly iconClass?: string } };
}

/** A top menu. The frame sends only groups that have an entry, in the order of the menus. */
export interface MenuGroup {
  readonly id: number;
  readonly name: string;
  readonly order: number;
  readonly iconClass?: string;
  /** The entries shown in the menu. */
  readonly navRoutes: readonly MenuRoute[];
  /** Every entry that the user may open, in the menu or not. */
  readonly routes: readonly MenuRoute[];
  /** Address of the entry opened last in this group: several entries may share a name. */
  readonly lastMenu?: string;
}

export interface OfflineParam {
  readonly isOnline: boolean;
  readonly isOfflineEnabled: boolean;
  readonly showOfflineMode: boolean;
  readonly hasLocalChanges: boolean;
}

/** The shell's modals that the frame opens by name. */
export type ShellModalName =
  | 'MyAccountComponent'
  | 'SettingsPage'
  | 'AboutPage'
  | 'SelectPictureComponent'
  | 'IntegrationEmployeurdModalComponent'
  | 'ExportEmployeurdModalComponent';

/** The shell's pages that take the frame's place. */
export type ShellPageName = '@TVMessage' | '@TVAlert' | '@TVMenu' | '@TVPhoto' | '@TVBirthday' | '@TVScreens';

/** Fields of each message from the frame to the shell, by its `type`. */
export interface MessageFields {
  /** Opens a modal of the shell; `modalClosedFromShell` brings its result. */
  modal: { name: ShellModalName; params?: Record<string, unknown>; css?: string; backdropDismiss?: boolean };
  /** Hides the frame and shows a page of the shell. */
  page: { name: ShellPageName };
  /** Shows the frame again. */
  showInnerFrame: object;
  /** "Back" was meant for the shell's dialog. */
  close_dialog: object;
  'online-toggled': object;
  /** For the desktop host. */
  webview_post_message: { message: string };
  update_all_installation: { all_installation: boolean };
  /** `unsaved`: what its screen has not saved. `isAsked`: the user wants it. */
  logout: { logout: true; unsaved?: string; isAsked?: boolean };
  'without-role': { role: false };
  update_installation_name: { name: string };
  offline_param: { offlineParam: OfflineParam };
  'multi-select-action-mode': { multiSelectMode: boolean; multiSelectActionLabel?: string };
  update_app_title: { appTitle: string };
  toggle_edit_mode: { editMode: boolean; hideBackButton?: boolean };
  /** A dialog lies over the frame: the menus around it rest until it is answered. */
  toggle_dialog: { open: boolean };
  toggle_hasChanges: { hasChanges: boolean };
  toggle_autosave: { autosave: boolean };
  toggle_showmenu: { showMenu: boolean; showEmptyHeader?: boolean };
  toggle_showInstallationInEditMode: { showInstallationInEditMode: boolean };
  toggle_disableSave: { disableSave: boolean };
  toggle_showDrawerButton: { showDrawerButton: boolean };
  'get-nav-routes': { routes: readonly MenuGroup[] };
  'browser-open': { url: string };
  /** Downloads with the session of the shell, and opens the file. */
  'download-open-file': {
    url: string;
    fileName?: string;
    silent?: boolean;
    fileMimeType?: string;
    requestType?: 'GET' | 'POST';
    postParams?: Record<string, unknown>;
  };
}

export type MessageType = keyof MessageFields;
/** One record posted by the frame; `FrameMessage<'page'>` is the record of one type. */
export type FrameMessage<T extends MessageType = MessageType> = {
  [K in T]: { readonly type: K } & Readonly<MessageFields[K]>;
}[T];

/** The functions that the frame defines on its window for the shell. */
export interface ShellCommands {
  /**
   * Opens a menu entry. A name with "#" is a view of the desktop host, one with "@" a page of the shell,
   * one with "!" a modal of the shell; any other opens the address.
   */
  navigateFromShell(name?: string, url?: string, group?: MenuGroup): void;
  selectRootFromShell(group: MenuGroup): void;
  changeInstallationFromShell(): void;
  showOfflineDialogFromShell(): void;
  saveFromShell(): void;
  cancelFromShell(): void;
  backFromShell(): void;
  refreshFromShell(): void;
  drawerButtonFromShell(): void;
  multiSelectAllFromShell(): void;
  multiSelectCancelFromShell(): void;
  multiSelectActionClickFromShell(): void;
  /** What the open screen has not saved, for the next session of the same user. */
  unsavedFromShell(): string | undefined;
  /** The frame was shown or hidden. */
  frameActivateFromShell(): void;
  modalClosedFromShell(result: ModalClosed): void;
  /** Whether dialogs of the shell lie over the frame: "Back" is theirs then. */
  coverFromShell(isCovered: boolean): void;
  sendOptionsFromShell(options: PlatformOptions): void;
}

interface ModalClosed {
  readonly value: unknown;
  readonly modalName: ShellModalName;
}

export interface PlatformOptions {
  readonly isIos: boolean;
  readonly isAndroid: boolean;
}

/** The frame's window as the shell sees it: while the frame loads, the functions are not there yet. */
export type FrameWindow = Window & Partial<ShellCommands>;
