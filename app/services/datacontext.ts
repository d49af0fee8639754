import {
  DestroyRef,
  Injectable,
  Injector,
  inject,
  runInInjectionContext,
  signal,
  untracked,
} from '@angular/core';
import type { EntityManager } from 'breeze-client';
import { wait } from '#kit/timing/wait';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';
import { Logger } from '../common/logger.ts';
import { Database } from './database.ts';
import type { Edition } from './edition.ts';
import type { EntityStore } from './entityStore.ts';
import { Grids } from './grids.ts';
import { RepositoryFields } from './repositories/fields.ts';
import type { SaveOptions } from './networkManager.ts';
import { Security } from './security.ts';

/**
 * The one way to the server's entities. It starts small: the entity client and the repositories follow by themselves,
 * and `datacontext.enfant` is there once `opened` has resolved, which every screen's route waits for.
 */
@Injectable({ providedIn: 'root' })
export class Datacontext extends RepositoryFields {
  private readonly common = inject(Common);
  private readonly grids = inject(Grids);
  private readonly injector = inject(Injector);
  private readonly logError = inject(Logger).getLogFn('datacontext', 'error');
  private readonly security = inject(Security);
  readonly database = inject(Database);
  private store?: EntityStore;
  private ready = readiness();
  private hasFailed = false;

  /** Online, and the metadata is there. */
  readonly isContextReady = signal(false);
  /** The cache was filled from the device. */
  readonly isOfflineLoaded = signal(false);
  /** The repositories are there; before the sign-in their lists are empty. */
  readonly opened = this.open();

  readonly getGridOptions = this.grids.getGridOptions;
  readonly getGridData = this.grids.getGridData;
  readonly rowSelect = this.grids.rowSelect;
  readonly select = this.grids.select;
  readonly refreshRow = this.grids.refreshRow;
  readonly rowAddClass = this.grids.rowAddClass;
  readonly rowRemoveClass = this.grids.rowRemoveClass;

  constructor() {
    super();
    const { common } = this;
    common.on(events.storageError, ({ activity, wip }) =>
      this.logError(`Erreur cache locale. ${activity}`, wip),
    );
    common.on(events.loadOfflineEntity, () => void this.loadOfflineEntity());
    common.on(events.goOnline, () => void this.goOnline());
    common.on(events.sentToTolvanex, () => void this.saveLocalChangesToServerNew());
  }

  /** Entities can be read and made. After a failure, asking again tries again. */
  get whenReady(): Promise<void> {
    if (this.hasFailed) {
      this.hasFailed = false;
      this.ready = readiness();
      void this.setAdapter();
    }
    return this.ready.promise;
  }

  get manager(): EntityManager {
    return this.entities.manager;
  }

  /** Behind the sign-in: what can be there before the session is. */
  async prepare(): Promise<void> {
    await this.opened;
    await this.entities.model.read();
  }

  /** Loads the lists that all screens share, once; `forceRefresh` loads them again. Photos follow by themselves. */
  async prime(forceRefresh = false): Promise<void> {
    await this.whenReady;
    return this.entities.prime(forceRefresh);
  }

  /** Of these lists, those without which attendance has no cards; `prime` brings the others. */
  async primeCards(): Promise<void> {
    await this.whenReady;
    return this.entities.primeCards();
  }

  /** While nobody waits: what these screens will ask for. */
  async readAhead(screens: readonly string[]): Promise<void> {
    await this.whenReady;
    return this.entities.readAhead(screens);
  }

  /** The next screen loads the shared lists again. */
  resetPrime(): void {
    this.entities.resetPrime();
  }

  /**
   * Sends every pending change; without a connection, keeps them on the device. False: something is not valid, and a
   * dialog says what. Whatever is not saved stays pending.
   */
  save(options?: SaveOptions): Promise<boolean> {
    return this.entities.saving.save(options);
  }

  /** Saves these rows alone. Where that fails they become again what the server has, and the user was told. */
  async saveOrGiveUp(only: readonly object[], options?: Omit<SaveOptions, 'only'>): Promise<boolean> {
    let isSaved = false;
    try {
      isSaved = await this.save({ ...options, only });
    } finally {
      if (!isSaved) this.giveUp(only);
    }
    return isSaved;
  }

  /** Takes back what a save of these rows was refused for, unless they are to leave once more by now. */
  giveUp(rows: readonly object[]): void {
    this.entities.saving.giveUp(rows);
  }

  /** Checks the pending changes of these types, or all of them, and shows what is not valid. */
  validate(types?: readonly string[]): boolean {
    return this.entities.saving.validate(types);
  }

  /** Takes every pending change back. */
  cancel(silent = false): void {
    this.entities.saving.cancel(silent);
  }

  /**
   * What the screen or dialog that asks will change from now on, to save or take back by itself:
   * `readonly edition = this.datacontext.edit()`. It ends with its component.
   */
  edit(owner = inject(DestroyRef)): Edition {
    return this.entities.edit(owner);
  }

  /** Empties the cache of a type, pending changes included; the next read asks the server. */
  clearCached(type: string): void {
    for (const entity of this.manager.getEntities(type)) this.manager.detachEntity(entity);
    this.database.areCachedItemsLoaded(type, false);
  }

  /** Copies to the device what the user has chosen, of these installations or of all, and goes on without a connection. */
  async goOffline(installations?: readonly number[]): Promise<boolean> {
    await this.opened;
    return this.entities.local.goOffline(installations);
  }

  /** A screen has the server's data, be it attendance or another: copies that nobody needs any more end. */
  async endCopies(isAttendance = false): Promise<void> {
    await this.opened;
    await this.entities.local.endCopies(isAttendance);
  }

  /** Sends what was changed without a connection, as a save. A failure is shown and passed on; nothing is lost by it. */
  async saveLocalChanges(): Promise<void> {
    await this.whenReady;
    await this.entities.local.upload.asBundle();
  }

  /** Whose attendance waits on the device since the work without a connection, in words. */
  async personsOfLocalChanges(): Promise<string> {
    await this.whenReady;
    return this.entities.local.upload.persons();
  }

  /** The same as text statements, for visit reports. */
  async saveLocalChangesToServer(): Promise<void> {
    await this.whenReady;
    await this.entities.local.upload.asStatements();
  }

  /** Gives the support staff a copy, and says whether it arrived. */
  async saveLocalChangesToServerNew(): Promise<void> {
    await this.opened;
    await this.entities.local.upload.trace(this.security.getUserId());
  }

  /** The same copy as a document of the client, which the next save sends. */
  async saveLocalChangesToDocument(
    bc_id: number,
    responsable: { readonly id: string | null },
  ): Promise<void> {
    await this.whenReady;
    const text = await this.entities.local.upload.backup();
    this.entities.repositories.documents.createDocumentSauvegarde(bc_id, responsable, text);
  }

  protected get repositories(): EntityStore['repositories'] {
    return this.entities.repositories;
  }

  private get entities(): EntityStore {
    if (!this.store) throw new Error('The data context is still opening.');
    return this.store;
  }

  private async open(): Promise<void> {
    // On a slow line the renewal of the session goes first: everything else waits for it. It leaves just after the
    // start of the application, which may itself take longer than the pause.
    for (const pause of [0, 50]) await wait(pause);
    const { EntityStore } = await import('./entityStore.ts');
    this.store = runInInjectionContext(this.injector, () => new EntityStore());
    this.common.on(events.setAdapter, () => void this.setAdapter(), this.injector.get(DestroyRef));
    if (this.security.isLoggingCompleted()) void this.setAdapter();
  }

  /** After the sign-in: the metadata, then the screens. */
  private async setAdapter(): Promise<void> {
    if (!untracked(this.database.isOnline)) return;
    let isFirst: boolean;
    try {
      isFirst = await this.entities.model.load();
    } catch (error) {
      console.error(error);
      this.hasFailed = true;
      this.ready.reject(error);
      return;
    }
    this.isContextReady.set(true);
    void this.entities.leftovers.send();
    this.ready.resolve();
    this.common.broadcast(events.loginConfirmed);
    if (!isFirst) this.common.broadcast(events.refresh);
  }

  private async loadOfflineEntity(): Promise<void> {
    await this.opened;
    let loaded = !untracked(this.database.isOnline);
    let hasChanges = false;
    try {
      if (loaded) await this.entities.local.start();
      if (loaded) this.resetPrime();
      hasChanges = await this.database.hasLocalChanges();
    } catch (error) {
      // Nobody may work on a cache without the changes that wait: the next one would take their place on the device.
      loaded = false;
      this.logError(`Les données de l'appareil n'ont pas pu être lues. ${(error as Error).message}`, error);
      this.common.broadcast(events.refreshEnd);
    }
    this.isOfflineLoaded.set(loaded);
    this.common.broadcast(events.localEntityLoaded, { loaded, hasChanges });
    if (loaded) this.ready.resolve();
  }

  private async goOnline(): Promise<void> {
    await this.opened;
    if (await this.entities.local.goOnline()) this.resetPrime();
  }
}

function readiness(): PromiseWithResolvers<void> {
  const ready = Promise.withResolvers<void>();
  ready.promise.catch(() => undefined); // each screen that waits reports it
  return ready;
}
