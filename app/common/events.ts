import type { Text } from '#kit/markup/markup';

/** The events of the application: every screen and service talks through these names. */
export const events = {
  loginConfirmed: 'event:auth-loginConfirmed',
  loginCancelled: 'event:auth-loginCancelled',
  loginNoRoles: 'event:auth-loginNoRoles',
  /** The user's information is loaded: entity managers may start. */
  setAdapter: 'event:auth-setAdapter',
  /** The session has ended: the shell signs out. */
  loggedOut: 'event:auth-logout',
  goOnline: 'event:goOnline',
  goOffline: 'event:goOffline',
  sentToTolvanex: 'event:sentToTolvanex',
  frameActivated: 'event:frame-activated',
  /** A prefix: the name of the shell's modal follows. */
  shellModalClosed: 'event:shell-modal-closed-',
  multiSelectActionClick: 'event:multiSelectActionClick',
  multiSelectActionCancel: 'event:multiSelectActionCancel',
  multiSelectActionAll: 'event:multiSelectActionAll',
  multiSelectActionMode: 'event:multiSelectActionMode',
  search: 'event:search',
  drawer: 'event:drawer',
  resetFilter: 'event:resetfilter',
  desktopIntegration: 'event:desktopIntegration',
  onlineToggled: 'event:onlineToggled',
  offlineDatabaseLoaded: 'event:offlineDatabaseLoaded',
  loadOfflineEntity: 'event:loadOfflineEntity',
  localEntityLoaded: 'event:localEntityLoaded',
  refresh: 'events:refresh',
  refreshStart: 'events:refreshStart',
  disableSave: 'events:disableSave',
  enableSave: 'events:enableSave',
  refreshEnd: 'events:refreshEnd',
  progressStep: 'events:progressStep',
  editMode: 'events:editMode',
  fabButton: 'events:fabButton',
  fabClick: 'events:fabClick',
  fabSub1Click: 'events:fabSub1Click',
  fabSub2Click: 'events:fabSub2Click',
  fabSub3Click: 'events:fabSub3Click',
  save: 'events:save',
  cancel: 'events:cancel',
  back: 'events:back',
  appTitle: 'events:app-title',
  hasChangesChanged: 'datacontext.hasChangesChanged',
  hasLocalChanges: 'events:hasLocalChanges',
  storageError: 'store.error',
  loadingPhotoCompleted: 'events:loadingPhotoCompleted',
  loadingPhotoStarted: 'events:loadingPhotoStarted',
  updateNav: 'events:updateNav',
  networkProblemStart: 'events:networkProblemStart',
  networkProblemStop: 'events:networkProblemStop',
  networkLongLoadingStart: 'events:networkLongLoadingStart',
  networkLongLoadingStop: 'events:networkLongLoadingStop',
  hubStarted: 'hubStarted',
  /** A dialog, or another piece of the open screen, has not come. */
  fileMissing: 'event:file-missing',
  /** A message for the status line; errors carry their details. */
  tolvanexNotification: 'event:tolvanex-notification',
} as const;

export interface AppTitle {
  title: string;
  showDrawerButton?: boolean;
  allInstallation?: boolean;
  addAllToInstallationList?: boolean;
  showInstallationFilter?: boolean;
  search?: boolean;
  resetFilter?: boolean;
  help?: string;
  autosave?: boolean;
  showOfflineMode?: boolean;
  showWhenRefreshing?: boolean;
}

export interface FabButtons {
  fabButtonVisible: boolean;
  fabButtonType?: string;
  fabButtonSub1Type?: string;
  fabButtonSub2Type?: string;
  fabButtonSub3Type?: string;
  fabButtonSub1Label?: string;
  fabButtonSub2Label?: string;
  fabButtonSub3Label?: string;
}

interface StoreActivity {
  activity: string;
  wip: unknown;
}

export interface Notification {
  readonly message: Text;
  readonly type: 'info' | 'warning' | 'success' | 'error' | 'save' | 'mini';
  /** "Une erreur est survenue" stands in the place of the message, which becomes a detail. */
  readonly useToggleDetails?: boolean;
  readonly stack?: string;
}

type Events = typeof events;

/** What each event carries; those that are not named carry nothing. */
interface EventData {
  /** The user wants it, or it has ended by itself. */
  [events.loggedOut]: { isAsked: boolean } | undefined;
  [events.multiSelectActionMode]: { multiSelectMode: boolean; multiSelectActionLabel?: string };
  [events.search]: { searchText: string };
  [events.desktopIntegration]: { menu: { name: string } };
  [events.localEntityLoaded]: { loaded: boolean; hasChanges: boolean };
  [events.refreshStart]: { steps?: number; title?: string } | undefined;
  [events.progressStep]: { step: number } | undefined;
  [events.editMode]: { editMode: boolean; hideBackButton?: boolean; byPassShowMenu?: boolean };
  [events.fabButton]: FabButtons;
  [events.appTitle]: AppTitle;
  [events.hasChangesChanged]: { hasChanges: boolean };
  [events.hasLocalChanges]: { hasLocalChanges: boolean };
  [events.storageError]: StoreActivity;
  [events.tolvanexNotification]: Notification;
  [closed: `${Events['shellModalClosed']}${string}`]: { modalName: string; value: unknown };
}

export type EventName = Events[keyof Events] | `${Events['shellModalClosed']}${string}`;
export type DataOf<N extends EventName> = N extends keyof EventData ? EventData[N] : undefined;
