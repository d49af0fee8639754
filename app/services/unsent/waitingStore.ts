import { openBrowserDatabase } from '#bridge/storage';
import { transact } from '../store/browserTransaction.ts';

/** Opened for each use: after a long sleep, phones have closed what was open. */
async function use<T>(
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => IDBRequest<T> | void,
): Promise<T> {
  const database = await openBrowserDatabase();
  try {
    return await transact(database, 'waiting', mode, work);
  } finally {
    database.close();
  }
}

/** What pages have not saved yet: one text a page, which outlives it. The names of the pages are in order. */
export const waitingStore = {
  pages: async () => (await use('readonly', (store) => store.getAllKeys())).map(String),
  read: (page: string) => use<string | undefined>('readonly', (store) => store.get(page)),
  /** Nothing left to keep: null. */
  write: (page: string, text: string | null) =>
    use('readwrite', (store) => void (text === null ? store.delete(page) : store.put(text, page))),
};
