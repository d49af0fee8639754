import { openIndexed } from '#bridge/storage';

type Entries = readonly (readonly [key: string, value: string | undefined])[];
export interface Condition {
  readonly key: string;
  readonly values: readonly (string | undefined)[];
}

/**
 * The device's key-value store: the session lives here, since the local storage is emptied at a sign-out of the
 * management application.
 */
export class DeviceStore {
  private readonly name: string;
  private readonly whole: () => Entries;
  private opened?: Promise<IDBDatabase>;

  /** `whole` gives all that should stand in it: browsers clear stores away, also under an open page. */
  constructor(name: string, whole: () => Entries = () => []) {
    this.name = name;
    this.whole = whole;
  }

  async getAll(): Promise<Map<string, string>> {
    return this.use(async (database) => {
      const values = database.transaction('values').objectStore('values');
      const [keys, texts] = await Promise.all([done(values.getAllKeys()), done(values.getAll())]);
      return new Map(keys.map((key, i) => [String(key), String(texts[i])]));
    });
  }

  /** Writes all entries at once; an undefined value removes its key. */
  async set(entries: Entries): Promise<void> {
    await this.setWhile(undefined, entries);
  }

  /** The same, only while a key has one of these values; false when it has another. */
  setWhile(only: Condition | undefined, entries: Entries): Promise<boolean> {
    return this.use(async (database) => {
      const transaction = database.transaction('values', 'readwrite');
      const values = transaction.objectStore('values');
      const isCleared = !(await done(values.count()));
      const isMet = async ({ key, values: allowed }: Condition) =>
        allowed.includes(await done<string | undefined>(values.get(key)));
      if (only && !isCleared && !(await isMet(only))) return false;
      for (const [key, value] of isCleared ? [...this.whole(), ...entries] : entries) {
        if (value === undefined) values.delete(key);
        else values.put(value, key);
      }
      await new Promise<void>((resolve, reject) => {
        transaction.oncomplete = () => resolve();
        transaction.onabort = () => reject(transaction.error);
      });
      return true;
    });
  }

  /** After a long sleep, phones have closed what was open: it is opened anew, or renewed tokens would be lost. */
  private async use<T>(work: (database: IDBDatabase) => Promise<T>, isRepeated = false): Promise<T> {
    const database = (this.opened ??= open(this.name));
    try {
      return await work(await database);
    } catch (error) {
      if (this.opened === database) this.opened = undefined;
      if (isRepeated) throw error;
      return this.use(work, true);
    }
  }
}

const open = (name: string): Promise<IDBDatabase> =>
  openIndexed(name, 1, (database) => void database.createObjectStore('values'));

export const done = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
