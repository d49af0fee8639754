type Entries = Iterable<readonly [key: string, value: string | undefined]>;
export interface Condition {
  readonly key: string;
  readonly values: readonly (string | undefined)[];
}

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
  async set(entries: Entries): Promise<void> {
    await this.setWhile(undefined, entries);
  }

  /** The same, only while a key has one of these values; false when it has another. */
  async setWhile(only: Condition | undefined, entries: Entries): Promise<boolean> {
    const transaction = (await this.database).transaction('values', 'readwrite');
    const values = transaction.objectStore('values');
    if (only && !only.values.includes(await done<string | undefined>(values.get(only.key)))) return false;
    for (const [key, value] of entries) {
      if (value === undefined) values.delete(key);
      else values.put(value, key);
    }
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
    return true;
  }
}

export const done = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
