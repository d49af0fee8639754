/**
 * The device's key-value store: the session lives here, since the local storage is emptied at a sign-out of the
 * management application.
 */
export class DeviceStore {
  private readonly database: Promise<IDBDatabase>;

  constructor(name: string) {
    this.database = new Promise((resolve, reject) => {
      const request = indexedDB.open(name, 1);
      request.onupgradeneeded = () => request.result.createObjectStore('values');
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
    this.database.catch(() => undefined); // each operation reports it
  }

  async getAll(): Promise<Map<string, string>> {
    const values = (await this.database).transaction('values').objectStore('values');
    const [keys, texts] = await Promise.all([done(values.getAllKeys()), done(values.getAll())]);
    return new Map(keys.map((key, i) => [String(key), String(texts[i])]));
  }

  /** Writes all entries at once; an undefined value removes its key. */
  async set(entries: Iterable<readonly [key: string, value: string | undefined]>): Promise<void> {
    const transaction = (await this.database).transaction('values', 'readwrite');
    const values = transaction.objectStore('values');
    for (const [key, value] of entries) {
      if (value === undefined) values.delete(key);
      else values.put(value, key);
    }
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
  }
}

export const done = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
