import { Injectable, inject, signal, untracked } from '@angular/core';
import { waitingFrame } from '../../bridge/messages.ts';
import { writeStored } from '../../bridge/storage.ts';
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
import { Menus } from './menus.ts';
import { Offline } from './offline.ts';
import { Progress } from './progress.ts';
import { Status } from './status.ts';

interface DatabaseInfo {
  readonly server: string;
  readonly database: string;
  readonly url: string;
  readonly version: string;
}

/** From the session that the shell left to the first screen, online or from the local store. */
@Injectable({ providedIn: 'root' })
export class Session {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly menus = inject(Menus);
  private readonly navigation = inject(Navigation);
  private readonly networkManager = inject(NetworkManager);
  private readonly offline = inject(Offline);
  private readonly progress = inject(Progress);
  private readonly security = inject(Security);
  private readonly status = inject(Status);

  /** `starting`: the waiting screen; `noRole` and `cancelled`: no screen can be shown. */
  readonly state = signal<'starting' | 'open' | 'noRole' | 'cancelled'>('starting');

  constructor() {
    // It hears the end of the sign-in, so it must be there before. Without it no screen can work.
    const { opened, whenReady } = inject(Datacontext);
    Promise.all([opened, whenReady]).catch(() => this.state.set('cancelled'));
    const { common } = this;
    common.on(events.loginConfirmed, () => this.confirm());
    common.on(events.loginNoRoles, () => this.refuse());
    common.on(events.loginCancelled, () => this.state.set('cancelled'));
    common.on(events.loggedOut, () => this.leave());
    common.on(events.onlineToggled, () => this.toggle());
    common.on(events.localEntityLoaded, (data) => this.openLocal(data));
    common.on(events.updateNav, () => this.menus.send());
    if (untracked(this.database.isDatabaseLoaded)) this.start();
    else common.on(events.offlineDatabaseLoaded, () => this.start());
  }

  /** Behind the sign-in there is no session yet: the shell tells when it is there. */
  private start(): void {
    const { attribute, event } = waitingFrame;
    if (window.frameElement?.hasAttribute(attribute))
      addEventListener(event, () => this.begin(), { once: true });
    else this.begin();
  }

  private begin(): void {
    if (untracked(this.database.isOnline)) {
      void this.checkForNewVersion();
      void this.security.isTokenValid();
    } else {
      this.loadLocal();
    }
  }

  private confirm(): void {
    if (this.security.isWithoutRole()) return this.refuse();
    this.security.isLoggedIn.set(true);
    this.state.set('open');
    this.menus.send();
    this.menus.gotoFirstAvailableMenu();
    void this.noteDatabase();
  }

  private refuse(): void {
    this.state.set('noRole');
    callParent({ type: 'toggle_showmenu', showMenu: false, showEmptyHeader: true });
  }

  private leave(): void {
    this.state.set('starting');
    writeStored('lastroute', null);
    writeStored('lastRoot', null);
    callParent({ type: 'logout', logout: true });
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
