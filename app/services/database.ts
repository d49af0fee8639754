import { Injectable, inject, signal, untracked } from '@angular/core';
import type { EntityManager } from 'breeze-client';
import { currentDevice } from '#bridge/device';
import { readStored } from '#bridge/storage';
import { wait } from '#kit/timing/wait';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { events } from '../common/events.ts';
import { Logger } from '../common/logger.ts';
import type { DataRow, LocalStore, RowKind } from './store/localStore.ts';
import { type StoredRow, exportOf, formatStorageData, merged, parseRow, typeOf } from './store/text.ts';

/** These always stand in the browser's storages, where the shell writes them. */
const sessionKeys = new Set([
  'accessToken',
  'refreshToken',
  'accessTokenTolvanex',
  'module',
  'clientType',
  'personneType',
]);

/** What the device keeps: small values, copies of entity types, and changes made without a connection. */
@Injectable({ providedIn: 'root' })
export class Database {
  private readonly common = inject(Common);
  private readonly logSaved = inject(Logger).getLogFn('database', 'success');
  private store?: LocalStore;
  /** Which types are in the entity cache: a type, or a type and the value that its rows were asked by. */
  private isLoaded: Record<string, boolean> = {};

  /** Takes back what `cancelAllEntityOfTypes` has brought into a cache. */
  private readonly returned: (() => void)[] = [];

  readonly isDatabaseLoaded = signal(false);
  /** False while the application works from the local store. */
  readonly isOnline = signal(true);
  /** When the copies were made with which it works then, in milliseconds; null once they are no longer needed. */
  readonly copiedAt = signal<number | null>(null);
  /** Key of the profile that has made them. */
  private copiesOf: string | null = null;
  /** The device has a database of its own. */
  readonly isOfflineEnabled = signal(false);

  constructor() {
    void this.open();
  }

  private async open(): Promise<void> {
    const databases = currentDevice()?.database;
    try {
      if (databases) {
        const { openDeviceStore } = await import('./store/deviceStore.ts');
        // It may only be locked for a moment, and it knows whether the application works without a connection.
        this.store = await patiently(() => openDeviceStore(databases));
      } else if (config.forceAllowModeHorsConnexion) {
        this.store = await (await import('./store/browserStore.ts')).openBrowserStore();
      }
      const connection = await this.store?.readParam('connection');
      const [copiedAt, copiesOf = null] = ((await this.store?.readParam('copiedAt')) ?? '').split(' ');
      this.copiedAt.set(Number(copiedAt) || null);
      this.copiesOf = copiesOf;
      this.isOnline.set(!connection || connection === 'online');
      this.isOfflineEnabled.set(!!this.store);
    } catch (error) {
      this.store = undefined;
      const activity = "La base de l'appareil ne s'ouvre pas.";
      this.common.broadcast(events.storageError, { activity, wip: error });
    }
    this.isDatabaseLoaded.set(true);
    this.common.broadcast(events.offlineDatabaseLoaded);
  }

  async readParams(id: string): Promise<string | null> {
    if (!this.store || sessionKeys.has(id)) return sessionStorage.getItem(id) || localStorage.getItem(id);
    return this.store.readParam(id).catch((error: unknown) => {
      console.error(error);
      return null;
    });
  }

  /** `permanent` values outlive the tab. False: the device could not keep it. */
  async writeToStorage(field: string, value: unknown, permanent: boolean): Promise<boolean> {
    try {
      if (permanent && this.store) await this.store.writeParam(field, String(value));
      else (permanent ? localStorage : sessionStorage).setItem(field, String(value));
      return true;
    } catch (error) {
      console.error(error);
      return false;
    }
  }

  removeFromStorage(field: string): void {
    localStorage.removeItem(field);
    sessionStorage.removeItem(field);
  }

  /** Forgets every local parameter but the user's name and the device; false without a local database. */
  async deleteLocalParams(): Promise<boolean> {
    await this.store?.keepParams(['userName', 'deviceId']);
    return !!this.store;
  }

  /**
   * Goes to work from the local store, whose copies were made at `copiedAt`, or back. Nothing changes when the device
   * can't note it.
   */
  async toggleOnlineMode(online: boolean, copiedAt?: number): Promise<void> {
    const isNoted =
      (!copiedAt || (await this.noteCopies(copiedAt))) &&
      (await this.writeToStorage('connection', online ? 'online' : 'offline', true));
    if (!isNoted) throw new Error("L'appareil n'a pas pu changer de mode.");
    this.isOnline.set(online);
    this.common.broadcast(events.onlineToggled);
  }

  /** The copies are still needed, and they are this user's. */
  canReturn(): boolean {
    const hasCopies = untracked(this.copiedAt) !== null && this.copiesOf === readStored('module');
    return hasCopies && untracked(this.isOnline);
  }

  /** The network has gone again on the way back online: the page begins anew with the copies. */
  async returnToCopies(): Promise<void> {
    // They may have ended since the question was asked.
    if (!this.canReturn() || !(await this.writeToStorage('connection', 'offline', true))) return;
    window.parent.location.reload();
    await new Promise(() => undefined);
  }

  /** The changes stay. */
  async deleteCopies(): Promise<void> {
    await this.noteCopies(null);
    await this.write((store) => store.deleteCopies());
  }

  private noteCopies(copiedAt: number | null): Promise<boolean> {
    this.copiedAt.set(copiedAt);
    this.copiesOf = readStored('module');
    return this.writeToStorage('copiedAt', copiedAt ? `${copiedAt} ${this.copiesOf}` : '', true);
  }

  areCachedItemsLoaded(table: string, value?: boolean): boolean {
    if (value !== undefined) this.isLoaded[table] = value;
    if (value === false) {
      for (const key of Object.keys(this.isLoaded))
        if (key.startsWith(`${table} `)) delete this.isLoaded[key];
    }
    return this.isLoaded[table] ?? false;
  }

  clearLoadedFlags(): void {
    this.isLoaded = {};
  }

  /** Stores a downloaded copy of a type. */
  async saveCopy(id: string, exported: string): Promise<void> {
    const value = formatStorageData(exported, this.isLoaded);
    await this.write((store) => store.writeRows([{ id, value, type: 'read', load: '0' }]));
  }

  /** What the device keeps of the entities, rows of other versions included. */
  async readAll(type: RowKind): Promise<StoredRow[]> {
    return ((await this.store?.readRows(type)) ?? []).map(parseRow);
  }

  /** The rows that this version can take into its cache. */
  async readCurrent(type: RowKind): Promise<StoredRow[]> {
    const rows = await this.readAll(type);
    const problems = new Map(rows.map(({ problem }) => [problem?.kind, problem]));
    for (const problem of problems.values()) {
      // Changes of another profile wait for it in silence: nothing is wrong with them.
      const isOfOthers = problem?.kind === 'settings' || (type === 'save' && problem?.kind === 'profile');
      if (problem && !isOfOthers) {
        this.common.broadcast(events.storageError, problem);
      }
    }
    return rows.filter(({ problem }) => !problem);
  }

  /** Changes made without a connection wait on the device. */
  async hasLocalChanges(): Promise<boolean> {
    return this.tell((await this.readCurrent('save')).length > 0);
  }

  /** Discards the changes that wait, and the downloaded copies. Another profile's changes are not this user's to discard. */
  async cancelLocalChanges(): Promise<boolean> {
    const others = (await this.readAll('save')).filter(({ problem }) => problem);
    const hasLocalChanges = await this.deleteLocalData(others.map(({ row }) => row.id));
    // Brought back from the device before, they would leave with the next save.
    for (const takeBack of this.returned.splice(0)) takeBack();
    return hasLocalChanges;
  }

  /**
   * Deletes what is stored of the entities, but for the types in `kept`. What is pending in `rest` takes the place of the
   * change sets.
   */
  async deleteLocalData(kept: readonly string[] = [], rest?: EntityManager): Promise<boolean> {
    const types = new Set(rest?.getChanges().map(({ entityType }) => entityType.shortName));
    const rows = [...types]
      .map((type) => this.changeSet(type, rest!))
      .map((row) => (kept.includes(row.id) ? aside(row) : row));
    await this.write((store) => store.replaceRows(rows, kept));
    await this.noteCopies(null);
    return this.tell(rows.length > 0);
  }

  /** Makes room for new copies without touching these changes. */
  async setAside(sets: readonly StoredRow[]): Promise<void> {
    const rows = sets.map(({ row }) => (row.id === typeOf(row) ? aside(row) : row));
    if (rows.length) await this.write((store) => store.replaceRows(rows, []));
  }

  /** Keeps the pending changes of these types on the device: all of them, or it fails. */
  async saveAllEntityOfTypes(types: readonly string[], manager: EntityManager): Promise<boolean> {
    if (!this.store) throw new Error('Cet appareil ne peut pas garder de modifications.');
    const before = (await this.readAll('save')).filter(({ row }) => types.includes(row.id));
    const rows = types
      .filter((id) => manager.getChanges(id).length || before.some((stored) => stored.row.id === id))
      .map((id): DataRow => {
        const row = this.changeSet(id, manager);
        // A change set whose changes were all undone becomes a plain copy again.
        return manager.getChanges(id).length ? row : { ...row, type: 'read', load: '0' };
      });
    // Changes of another version are not in the cache: they must not be written over.
    const others = before.filter(({ problem }) => problem).map(({ row }) => aside(row));
    if (rows.length) await this.write((store) => store.writeRows([...rows, ...others]));
    this.logSaved('Enregistré sur cet appareil');
    return this.hasLocalChanges();
  }

  /** Goes back to what the device keeps of these types. */
  async cancelAllEntityOfTypes(types: readonly string[], manager: EntityManager): Promise<void> {
    const sets = await this.readCurrent('save');
    const takeBack = () => {
      for (const entity of manager.getChanges([...types])) entity.entityAspect.rejectChanges();
    };
    takeBack();
    manager.importEntities(merged(sets.filter(({ row }) => types.includes(row.id))));
    this.returned.push(takeBack);
  }

  private changeSet(id: string, manager: EntityManager): DataRow {
    const value = formatStorageData(exportOf(manager, manager.getEntities(id)), this.isLoaded);
    return { id, value, type: 'save', load: 'start' };
  }

  private async write(work: (store: LocalStore) => Promise<void>): Promise<void> {
    try {
      if (this.store) await work(this.store);
    } catch (error) {
      const { message } = error as Error;
      throw new Error(`L'appareil n'a pas pu garder les données. (${message})`, { cause: error });
    }
  }

  private tell(hasLocalChanges: boolean): boolean {
    this.common.broadcast(events.hasLocalChanges, { hasLocalChanges });
    return hasLocalChanges;
  }
}

/** Beside the row that has the type's own place. */
const aside = (row: DataRow): DataRow => ({ ...row, id: `${row.id} ${crypto.randomUUID()}` });

async function patiently<T>(work: () => Promise<T>): Promise<T> {
  for (let tries = 1; ; tries++) {
    try {
      return await work();
    } catch (error) {
      if (tries === 4) throw error;
      await wait(250 * tries);
    }
  }
}
