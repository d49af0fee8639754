import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import type { FrameWindow } from '#bridge/messages';
import { Common } from '../common/common.ts';
import { type AppTitle, events } from '../common/events.ts';
import { Modals } from '../common/modal/open.ts';
import { Navigation } from '../common/navigation.ts';
import { callParent } from '../common/parent.ts';
import { Database } from '../services/database.ts';
import { Edited } from './edit.ts';
import { Installations } from './installations.ts';
import { Menus } from './menus.ts';
import { Offline } from './offline.ts';
import { once } from './once.ts';
import { Unsaved } from './unsaved.ts';

/** Tells the shell what the screens declare, and the screens what the shell's buttons ask. */
@Injectable({ providedIn: 'root' })
export class Bridge {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly edited = inject(Edited);
  private readonly installations = inject(Installations);
  private readonly menus = inject(Menus);
  private readonly modals = inject(Modals);
  private readonly navigation = inject(Navigation);
  private readonly offline = inject(Offline);
  private readonly unsaved = inject(Unsaved);

  private readonly title = signal<AppTitle>({ title: '' });
  readonly showWhenRefreshing = computed(() => !!this.title().showWhenRefreshing);
  private readonly pending = signal(false);
  /** Without a connection changes are kept on the device: there is nothing to save by hand. */
  private readonly hasChanges = computed(
    () => (this.edited.hasChanges() ?? this.pending)() && this.database.isOnline(),
  );
  private multiSelectActionLabel?: string;

  constructor() {
    this.hearScreens();
    this.defineCommands(window);
    // A page that loaded itself anew may have left one behind.
    this.multiSelect(false);
    effect(() =>
      callParent({
        type: 'offline_param',
        offlineParam: {
          isOnline: this.database.isOnline(),
          isOfflineEnabled: this.database.isOfflineEnabled(),
          showOfflineMode: !!this.title().showOfflineMode,
          hasLocalChanges: this.offline.hasLocalChanges(),
        },
      }),
    );
    effect(() => callParent({ type: 'toggle_hasChanges', hasChanges: this.hasChanges() }));
    effect(() => this.showMenu());
    effect(() => callParent({ type: 'toggle_dialog', open: this.modals.opened().length > 0 }));
  }

  private hearScreens(): void {
    const { common } = this;
    common.on(events.appTitle, (title) => this.announce(title));
    common.on(events.editMode, ({ editMode, hideBackButton, byPassShowMenu }) => {
      callParent({ type: 'toggle_edit_mode', editMode, hideBackButton });
      if (!editMode && !byPassShowMenu) this.showMenu();
    });
    common.on(events.hasChangesChanged, ({ hasChanges }) => this.pending.set(hasChanges));
    common.on(events.disableSave, () => callParent({ type: 'toggle_disableSave', disableSave: true }));
    common.on(events.enableSave, () => callParent({ type: 'toggle_disableSave', disableSave: false }));
    common.on(events.multiSelectActionMode, ({ multiSelectMode, multiSelectActionLabel }) => {
      this.multiSelectActionLabel = multiSelectActionLabel;
      this.multiSelect(multiSelectMode);
    });
    common.on(events.desktopIntegration, ({ menu }) => this.menus.navigate(menu.name));
  }

  /** A dialog that fills the page needs the room of the menus. */
  private showMenu(): void {
    callParent({ type: 'toggle_showmenu', showMenu: !this.modals.fillPage() });
  }

  private announce(title: AppTitle): void {
    this.title.set(title);
    callParent({ type: 'update_app_title', appTitle: title.title });
    // It stands at the head of a printed page.
    document.title = title.title;
    callParent({ type: 'toggle_showDrawerButton', showDrawerButton: !!title.showDrawerButton });
    callParent({ type: 'update_all_installation', all_installation: !!title.allInstallation });
    callParent({
      type: 'toggle_showInstallationInEditMode',
      showInstallationInEditMode: !!title.showInstallationFilter,
    });
    callParent({ type: 'toggle_autosave', autosave: !!title.autosave });
    this.installations.announce(title);
    if (title.search) this.common.broadcast(events.search, { searchText: '' });
  }

  private multiSelect(multiSelectMode: boolean): void {
    const { multiSelectActionLabel } = this;
    callParent({ type: 'multi-select-action-mode', multiSelectMode, multiSelectActionLabel });
  }

  /** What the shell calls on this window. */
  private defineCommands(frame: FrameWindow): void {
    const { common, menus } = this;
    const broadcast: Common['broadcast'] = (...event) => common.broadcast(...event);
    frame.unsavedFromShell = () => this.unsaved.textOf(untracked(this.edited.unsaved));
    frame.frameActivateFromShell = () => {
      this.modals.focus();
      broadcast(events.frameActivated);
    };
    frame.modalClosedFromShell = (data) => broadcast(`${events.shellModalClosed}${data.modalName}`, data);
    frame.sendOptionsFromShell = (options) => common.sendOptions(options);
    let uncover: (() => void) | undefined;
    frame.coverFromShell = (isCovered) => {
      this.modals.cover(isCovered);
      uncover?.();
      uncover = isCovered ? this.navigation.lay(() => callParent({ type: 'close_dialog' })) : undefined;
    };

    // The shell's menus and buttons stand beside an open dialog: they rest until it is answered, or it would hang over
    // another screen.
    const command =
      <Args extends unknown[]>(work: (...args: Args) => unknown) =>
      (...args: Args): void => {
        if (!untracked(this.modals.opened).length) work(...args);
      };
    frame.navigateFromShell = command((name, url, group) => menus.navigate(name, url, group));
    frame.selectRootFromShell = command((group) => menus.selectRoot(group));
    frame.changeInstallationFromShell = command(once(() => this.installations.change()));
    frame.showOfflineDialogFromShell = command(once(() => this.offline.ask()));
    frame.saveFromShell = command(() => untracked(this.hasChanges) && broadcast(events.save));
    frame.cancelFromShell = command(() => broadcast(events.cancel));
    frame.backFromShell = command(() => broadcast(events.back));
    frame.refreshFromShell = command(() => broadcast(events.refresh));
    frame.drawerButtonFromShell = command(() => broadcast(events.drawer));
    frame.multiSelectAllFromShell = command(() => broadcast(events.multiSelectActionAll));
    frame.multiSelectCancelFromShell = command(() => {
      this.multiSelect(false);
      broadcast(events.multiSelectActionCancel);
    });
    frame.multiSelectActionClickFromShell = command(() => {
      this.multiSelect(false);
      broadcast(events.multiSelectActionClick);
    });
  }
}
