import { Injectable, inject, signal, untracked } from '@angular/core';
import { type Awaited, waitingFrame } from '#bridge/messages';
import { readStored, writeStored } from '#bridge/storage';
import { typePersonne } from '#domain/entities/codes';
import { bringTheRest, savesData } from '#kit/http/rest';
import { calm } from '#kit/timing/calm';
import { idle } from '#kit/timing/idle';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { events } from '../common/events.ts';
import { Navigation } from '../common/navigation.ts';
import { callParent } from '../common/parent.ts';
import { Database } from '../services/database.ts';
import { Datacontext } from '../services/datacontext.ts';
import { NetworkManager } from '../services/networkManager.ts';
import { quietly } from '../services/networkRules.ts';
import { Security } from '../services/security.ts';
import type { Version } from './modal/versionModal.ts';
import { Edited } from './edit.ts';
import { Menus } from './menus.ts';
import { Offline } from './offline.ts';
import { Progress } from './progress.ts';
import { SCREENS } from './screen.ts';
import { Status } from './status.ts';
import { Unsaved } from './unsaved.ts';

interface DatabaseInfo {
  readonly server: string;
  readonly database: string;
  readonly url: string;
  readonly version: string;
}

/** Whether the shell, behind the sign-in, still has to bring it. */
const isAwaited = (what: Awaited): boolean =>
  window.frameElement?.getAttribute(waitingFrame.attribute) === what;

/** From the session that the shell left to the first screen, online or from the local store. */
@Injectable({ providedIn: 'root' })
export class Session {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly datacontext = inject(Datacontext);
  private readonly menus = inject(Menus);
  private readonly navigation = inject(Navigation);
  private readonly networkManager = inject(NetworkManager);
  private readonly offline = inject(Offline);
  private readonly progress = inject(Progress);
  private readonly screens = inject(SCREENS);
  private readonly security = inject(Security);
  private readonly status = inject(Status);
  private readonly edited = inject(Edited);
  private readonly unsaved = inject(Unsaved);

  /** What follows the first screen. */
  private rest?: Promise<unknown>;

  /** `starting`: the waiting screen; `noRole` and `cancelled`: no screen can be shown. */
  readonly state = signal<'starting' | 'open' | 'noRole' | 'cancelled'>('starting');

  constructor() {
    // It hears the end of the sign-in, so it must be there before. Without it no screen can work.
    const { opened, whenReady } = this.datacontext;
    Promise.all([opened, whenReady]).catch(() => this.state.set('cancelled'));
    const { common } = this;
    common.on(events.loginConfirmed, () => this.confirm());
    common.on(events.loginNoRoles, () => this.refuse());
    common.on(events.loginCancelled, () => this.state.set('cancelled'));
    common.on(events.loggedOut, (data) => this.leave(data?.isAsked));
    common.on(events.onlineToggled, () => this.toggle());
    common.on(events.localEntityLoaded, (data) => this.openLocal(data));
    common.on(events.updateNav, () => this.menus.send());
    document.addEventListener('visibilitychange', () =>
      this.unsaved.keepWhileHidden(untracked(this.edited.unsaved)),
    );
    if (untracked(this.database.isDatabaseLoaded)) this.start();
    else common.on(events.offlineDatabaseLoaded, () => this.start());
  }

  /** Behind the sign-in there is no session yet: the shell tells when it is there. */
  private start(): void {
    if (!isAwaited('session')) return this.begin();
    void this.prepare();
    addEventListener(waitingFrame.event, () => this.begin(true), { once: true });
  }

  /** Most people begin with attendance. */
  private async prepare(): Promise<void> {
    const work = [this.datacontext.prepare(), this.screens['presence']?.()];
    await Promise.all(work).catch(() => undefined); // asked for again when it is needed
  }

  private begin(isNew = false): void {
    if (untracked(this.database.isOnline)) {
      void this.checkForNewVersion();
      void this.security.isTokenValid(isNew);
      if (isNew && this.beginsWithAttendance()) this.datacontext.primeCards().catch(() => undefined);
    } else {
      this.loadLocal();
    }
  }

  /** Its lists then need not wait for the menus. What fails is asked for again by the screen. */
  private beginsWithAttendance(): boolean {
    const { path } = untracked(this.navigation.current);
    return ['/', '/presence'].includes(path) && this.security.getPersonneType() !== typePersonne.parent;
  }

  /** The menus depend on the profile. */
  private confirm(): void {
    if (isAwaited('profile')) addEventListener(waitingFrame.event, () => void this.open(), { once: true });
    else void this.open();
  }

  private async open(): Promise<void> {
    if (this.security.isWithoutRole()) return this.refuse();
    if (readStored('unsaved') || readStored('unsavedHidden')) await this.unsaved.reopen();
    this.security.isLoggedIn.set(true);
    this.state.set('open');
    this.menus.send();
    this.menus.gotoFirstAvailableMenu();
    void this.noteDatabase();
    // Whoever signs out must know what waits here, also when she has not opened the screen that asks about it.
    void this.database.hasLocalChanges();
    // Not before: the first screen comes first.
    this.rest ??= Promise.all([this.readScreens(), bringTheRest()]);
  }

  /** The first visit of a screen spends most of its time on new code. So it is read before, while nobody waits. */
  private async readScreens(): Promise<void> {
    await calm();
    if (savesData()) return;
    const names = untracked(this.menus.groups).flatMap(({ navRoutes }) => navRoutes.map(({ name }) => name));
    // What does not come now comes when it is opened.
    await this.datacontext.readAhead(names).catch(() => undefined);
    try {
      for (const name of names) {
        await idle();
        await this.screens[name]?.();
      }
    } catch {
      // The line is cut. Browsers never ask again for a file that got lost: the others are left alone.
    }
  }

  private refuse(): void {
    this.state.set('noRole');
    callParent({ type: 'toggle_showmenu', showMenu: false, showEmptyHeader: true });
  }

  private leave(isAsked?: boolean): void {
    const unsaved = isAsked ? undefined : this.unsaved.textOf(untracked(this.edited.unsaved));
    this.state.set('starting');
    writeStored('lastroute', null);
    writeStored('lastRoot', null);
    callParent({ type: 'logout', logout: true, unsaved, isAsked });
  }

  private toggle(): void {
    callParent({ type: 'online-toggled' });
    if (untracked(this.database.isOnline)) {
      this.state.set('starting');
      void this.security.isTokenValid();
    } else {
      this.menus.send();
      this.loadLocal();
    }
  }

  /** Work without a connection begins with the local store; the data context answers with `localEntityLoaded`. */
  private loadLocal(): void {
    this.security.isLoggedIn.set(true);
    this.state.set('open');
    this.progress.start();
    this.common.broadcast(events.loadOfflineEntity);
  }

  private openLocal({ loaded, hasChanges }: { loaded: boolean; hasChanges: boolean }): void {
    if (!loaded || untracked(this.database.isOnline)) return this.navigation.go('/offline');
    this.offline.hasLocalChanges.set(hasChanges);
    this.menus.send();
    this.menus.gotoFirstAvailableMenu();
  }

  private async checkForNewVersion(): Promise<void> {
    const params = {
      product: config.produit,
      version: config.version,
      localeId: 'fr-CA',
      isMobile: this.common.isMobile() ? '1' : '0',
    };
    const url = `${config.getApiUrl}Version/getVersion`;
    try {
      const request = { ...quietly, url, params, raiseErrorIfOffline: true };
      const { data } = await this.networkManager.http<Version | null>(request);
      if (data?.courante !== false) return;
      const { VersionModal } = await import('./modal/versionModal.ts');
      await this.common.showUibModal(VersionModal, data, { box: true });
    } catch {
      // The start goes on: an old version only matters when the server can say so.
    }
  }

  /** For the support: where this session works. */
  private async noteDatabase(): Promise<void> {
    try {
      const url = `${config.getApiUrl}account/database_info`;
      const { data } = await this.networkManager.http<DatabaseInfo | null>({ ...quietly, url });
      if (!data) return;
      const size = `${screen.width}x${screen.height}`;
      for (const text of [`${data.server} ${data.database}`, data.url, data.version, size])
        this.status.note(text);
    } catch {
      // Only four lines fewer.
    }
  }
}
