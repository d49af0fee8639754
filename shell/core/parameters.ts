import { type DeviceDatabases, currentDevice } from '#bridge/device';
import { localDatabase, localTables, openBrowserDatabase } from '#bridge/storage';
import { done } from './deviceStore.ts';

/** The parameters of the local database, which the management application keeps. */
interface Parameters {
  get(id: string): Promise<string | undefined>;
  set(id: string, value: string): Promise<unknown>;
}

let opened: Promise<Parameters> | undefined;

/** The next question opens the database anew. */
export const forgetDatabase = (): void => void (opened = undefined);

/** Undefined when it cannot be read. */
export const readParameter = (id: string): Promise<string | undefined> => use(({ get }) => get(id));

export async function writeParameter(id: string, value: string): Promise<void> {
  await use(({ set }) => set(id, value));
}

async function use<T>(work: (parameters: Parameters) => Promise<T>): Promise<T | undefined> {
  const device = currentDevice()?.database;
  try {
    return await work(await (opened ??= device ? openOnDevice(device) : openInBrowser()));
  } catch (error) {
    console.error('The local database cannot be used:', error);
    forgetDatabase();
    return undefined;
  }
}

async function openOnDevice(device: DeviceDatabases): Promise<Parameters> {
  const database = await device.openDatabase(localDatabase);
  await database.transaction(localTables.map((sql) => [sql]));
  return {
    async get(id) {
      const [{ rows }] = await database.transaction([['SELECT value FROM params WHERE id = ?', [id]]]);
      return rows[0]?.['value'] as string | undefined;
    },
    set: (id, value) =>
      database.transaction([['INSERT OR REPLACE INTO params (id, value) VALUES (?, ?)', [id, value]]]),
  };
}

async function openInBrowser(): Promise<Parameters> {
  const database = await openBrowserDatabase();
  // Another tab deletes it, or brings it up to date: this connection has ended.
  database.addEventListener('versionchange', forgetDatabase);
  const params = (mode?: IDBTransactionMode) => database.transaction('params', mode).objectStore('params');
  return {
    get: (id) => done<string | undefined>(params().get(id)),
    set: (id, value) => done(params('readwrite').put(value, id)),
  };
}
