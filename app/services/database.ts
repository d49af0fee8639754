import { Injectable, inject, signal } from '@angular/core';
import type { EntityManager } from 'breeze-client';
import { currentDevice } from '../../bridge/device.ts';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { Logger } from '../common/logger.ts';
import type { DataRow, LocalStore, RowKind } from './store/localStore.ts';
import { type Exported, exportOf, formatStorageData, merged, parseStorageData } from './store/text.ts';

/** These always stand in the browser's storages, where the shell writes them. */
const sessionKeys = new Set([
  'accessToken',
  'refreshToken',
  'accessTokenTolvanex',
  'module',
  'clientType',
  'personneType',
]);

/** Entities of a type, as the device keeps them; in a change set, with the changes that wait to be sent. */
export interface StoredRow {
  readonly row: DataRow;
  readonly data: Exported;
  readonly tag: string;
}

/** What the device keeps: small values, copies of entity types, and changes made without a connection. */
@Injectable({ providedIn: 'root' })
export class Database {
  private readonly common = inject(Common);
  private readonly logSaved = inject(Logger).getLogFn('database', 'save');
  private store?: LocalStore;
  /** Which types are in the entity cache: a type, or a type and the value that its rows were asked by. */
  private isLoaded: Record<string, boolean> = {};

  readonly isDatabaseLoaded = signal(false);
  /** False while the application works from the local store. */
  readonly isOnline = signal(true);
  /** The device has a database of its own. */
  readonly isOfflineEnabled = signal(false);

  constructor() {
    void this.open();
  }

  private async open(): Promise<void> {
    const databases = currentDevice()?.database;
    try {
      if (databases) {
        this.store = await (await import('./store/deviceStore.ts')).openDeviceStore(databases);
      } else if (config.forceAllowModeHorsConnexion) {
        this.store = await (await import('./store/browserStore.ts')).openBrowserStore();
      }
      const connection = await this.store?.readParam('connection');
      this.isOnline.set(!connection || connection === 'online');
      this.isOfflineEnabled.set(!!this.store);
    } catch (error) {
      this.store = undefined;
      this.report("La base de l'appareil ne s'ouvre pas.", error);
    }
    this.isDatabaseLoaded.set(true);
    this.common.broadcast(config.events.offlineDatabaseLoaded);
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

  /** Goes to work from the local store, or back. Nothing changes when the device can't note it. */
  async toggleOnlineMode(online: boolean): Promise<void> {
    if (!(await this.writeToStorage('connection', online ? 'online' : 'offline', true))) {
      throw new Error("L'appareil n'a pas pu changer de mode.");
    }
    this.isOnline.set(online);
    this.common.broadcast(config.events.onlineToggled);
  }

  areCachedItemsLoaded(table: string, value?: boolean): boolean {
    if (value !== undefined) this.isLoaded[table] = value;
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

  /** What the device keeps of the entities: downloaded copies, or change sets. Rows of other versions stand apart. */
  async readData(type: RowKind): Promise<{ readable: StoredRow[]; unreadable: DataRow[] }> {
    const rows = (await this.store?.readRows(type)) ?? [];
    const readable = rows.flatMap((row): StoredRow[] => {
      const stored = parseStorageData(row.value);
      if ('data' in stored) return [{ row, ...stored }];
      this.report(stored.problem, stored.detail);
      return [];
    });
    return { readable, unreadable: rows.filter((row) => !readable.some((stored) => stored.row === row)) };
  }

  /** Changes made without a connection wait on the device. */
  async hasLocalChanges(): Promise<boolean> {
    const { readable } = await this.readData('save');
    return this.tell(readable.length > 0);
  }

  /** Discards the changes that wait, and the downloaded copies. */
  cancelLocalChanges(): Promise<boolean> {
    return this.deleteLocalData();
  }

  /** Deletes what is stored of the entities, but for those types. */
  async deleteLocalData(kept: readonly string[] = []): Promise<boolean> {
    await this.write((store) => store.keepRows(kept));
    return this.tell(false);
  }

  /** Keeps the pending changes of these types on the device: all of them, or it fails. */
  async saveAllEntityOfTypes(types: readonly string[], manager: EntityManager): Promise<boolean> {
    if (!this.store) throw new Error('Cet appareil ne peut pas garder de modifications.');
    const { readable: sets } = await this.readData('save');
    const rows = types.flatMap((id): DataRow[] => {
      const entities = manager.getEntities(id);
      const hasChanges = entities.some(({ entityAspect }) => !entityAspect.entityState.isUnchanged());
      const before = sets.find(({ row }) => row.id === id);
      // A change set whose changes were all undone becomes a plain copy again.
      if (!hasChanges && !before) return [];
      const value = formatStorageData(exportOf(manager, entities), this.isLoaded);
      return [
        hasChanges ? { id, value, type: 'save', load: 'start' } : { id, value, type: 'read', load: '0' },
      ];
    });
    if (rows.length) await this.write((store) => store.writeRows(rows));
    this.logSaved('');
    const others = sets.some(({ row }) => !types.includes(row.id));
    return this.tell(others || rows.some(({ type }) => type === 'save'));
  }

  /** Goes back to what the device keeps of these types. */
  async cancelAllEntityOfTypes(types: readonly string[], manager: EntityManager): Promise<void> {
    const { readable: sets } = await this.readData('save');
    for (const type of types) {
      for (const entity of manager.getChanges(type)) entity.entityAspect.rejectChanges();
    }
    manager.importEntities(merged(sets.filter(({ row }) => types.includes(row.id))));
  }

  private async write(work: (store: LocalStore) => Promise<void>): Promise<void> {
    try {
      if (this.store) await work(this.store);
    } catch (error) {
      const { message } = error as Error;
      throw new Error(`L'appareil n'a pas pu garder les données. (${message})`, { cause: error });
    }
  }

  private report(activity: string, wip: unknown): void {
    this.common.broadcast(config.events.storageError, { activity, wip });
  }

  private tell(hasLocalChanges: boolean): boolean {
    this.common.broadcast(config.events.hasLocalChanges, { hasLocalChanges });
    return hasLocalChanges;
  }
}
