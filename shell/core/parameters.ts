import { type DeviceDatabase, type DeviceDatabases, currentDevice } from '../../bridge/device.ts';
import { localDatabase, localTables, openBrowserDatabase } from '../../bridge/storage.ts';

let deviceDatabase: Promise<DeviceDatabase> | undefined;
let browserDatabase: Promise<IDBDatabase> | undefined;

/** A parameter of the local database, which the management application writes; undefined when it cannot be read. */
export async function readParameter(id: string): Promise<string | undefined> {
  try {
    const device = currentDevice()?.database;
    return await (device ? readFromDevice(device, id) : readFromBrowser(id));
  } catch (error) {
    console.error('SELECT error:', error);
    deviceDatabase = browserDatabase = undefined;
    return undefined;
  }
}

async function readFromDevice(device: DeviceDatabases, id: string): Promise<string | undefined> {
  deviceDatabase ??= device.openDatabase(localDatabase).then(async (database) => {
    await database.transaction(localTables.map((sql) => [sql]));
    return database;
  });
  const [{ rows }] = await (
    await deviceDatabase
  ).transaction([['SELECT value FROM params WHERE id = ?', [id]]]);
  return rows[0]?.['value'] as string | undefined;
}

async function readFromBrowser(id: string): Promise<string | undefined> {
  browserDatabase ??= openBrowserDatabase();
  const request = (await browserDatabase).transaction('params').objectStore('params').get(id);
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result as string | undefined);
    request.onerror = () => reject(request.error);
  });
}
