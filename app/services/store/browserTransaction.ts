/** Completes once everything is on disk; a failure of any part undoes the whole. */
export async function transact<T>(
  database: IDBDatabase,
  name: 'params' | 'data' | 'waiting',
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => IDBRequest<T> | void,
): Promise<T> {
  // Phones run out of battery: what is said to be kept must be on disk by then.
  const transaction = database.transaction(name, mode, { durability: 'strict' });
  const request = work(transaction.objectStore(name));
  await new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
  return request?.result as T;
}
