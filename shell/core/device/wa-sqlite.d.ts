declare module 'wa-sqlite/src/examples/IDBBatchAtomicVFS.js' {
  /** Keeps SQLite files in an IndexedDB database of the given name. */
  export class IDBBatchAtomicVFS {
    constructor(indexedDbName: string);
    readonly name: string;
  }
}
