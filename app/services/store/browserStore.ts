import { openBrowserDatabase } from '#bridge/storage';
import { transact } from './browserTransaction.ts';
import type { DataRow, LocalStore } from './localStore.ts';

/** The browser's database in the place of the phone's. */
export async function openBrowserStore(): Promise<LocalStore> {
  const database = await openBrowserDatabase();
  const inStore = <T>(
    name: 'params' | 'data',
    mode: IDBTransactionMode,
    work: (store: IDBObjectStore) => IDBRequest<T> | void,
  ) => transact(database, name, mode, work);

  const deleteOthers = (store: IDBObjectStore, ids: readonly string[]) => {
    const keys = store.getAllKeys();
    keys.onsuccess = () => {
      for (const key of keys.result) if (!ids.includes(String(key))) store.delete(key);
    };
  };

  return {
    readParam: async (id) => (await inStore<string>('params', 'readonly', (store) => store.get(id))) ?? null,
    async writeParam(id, value) {
      await inStore('params', 'readwrite', (store) => void store.put(value, id));
    },
    keepParams: (ids) => inStore('params', 'readwrite', (store) => deleteOthers(store, ids)),
    async readRows(type) {
      const rows = await inStore<DataRow[]>('data', 'readonly', (store) => store.getAll());
      return rows.filter((row) => row.type === type);
    },
    writeRows: (rows) => inStore('data', 'readwrite', (store) => write(store, rows)),
    replaceRows: (rows, kept) =>
      inStore('data', 'readwrite', (store) => {
        write(store, rows);
        deleteOthers(store, [...rows.map(({ id }) => id), ...kept]);
      }),
    deleteCopies: () =>
      inStore('data', 'readwrite', (store) => {
        const rows = store.getAll() as IDBRequest<DataRow[]>;
        rows.onsuccess = () => {
          for (const { id, type } of rows.result) if (type === 'read') store.delete(id);
        };
      }),
  };
}

function write(store: IDBObjectStore, rows: readonly DataRow[]): void {
  for (const row of rows) store.put({ ...row, display: row.id });
}
