import * as SQLite from 'wa-sqlite';
import createModule from 'wa-sqlite/dist/wa-sqlite-async.mjs';
import { IDBBatchAtomicVFS } from 'wa-sqlite/src/examples/IDBBatchAtomicVFS.js';
import type { DeviceDatabase, SqlResult, SqlStatement, SqlValue } from '#bridge/device';

/** Opens an SQLite database that lives in the browser: it stays there after a reload. */
export async function openSqlite(name: string): Promise<DeviceDatabase> {
  const module = await createModule({ locateFile: (file: string) => `assets/sqlite/${file}` });
  const sqlite = SQLite.Factory(module);
  const files = new IDBBatchAtomicVFS(`sqlite-${name}`);
  sqlite.vfs_register(files as never, true);
  const database = await sqlite.open_v2(name);

  async function run([sql, values]: SqlStatement): Promise<SqlResult> {
    const rows: Record<string, SqlValue>[] = [];
    let rowsAffected = 0;
    for await (const statement of sqlite.statements(database, sql)) {
      if (values) sqlite.bind_collection(statement, [...values]);
      const columns = sqlite.column_names(statement);
      while ((await sqlite.step(statement)) === SQLite.SQLITE_ROW) {
        const row = sqlite.row(statement) as SqlValue[];
        rows.push(Object.fromEntries(columns.map((column, i) => [column, row[i]])));
      }
      if (!columns.length) rowsAffected = sqlite.changes(database);
    }
    return { rows, rowsAffected };
  }

  async function transaction(statements: readonly SqlStatement[]): Promise<SqlResult[]> {
    await run(['BEGIN IMMEDIATE']);
    try {
      const results: SqlResult[] = [];
      for (const statement of statements) results.push(await run(statement));
      await run(['COMMIT']);
      return results;
    } catch (error) {
      await run(['ROLLBACK']).catch(() => undefined); // SQLite may have done it already
      throw error;
    }
  }

  let last: Promise<unknown> = Promise.resolve();
  return {
    transaction(statements) {
      const result = last.then(() => transaction(statements));
      last = result.catch(() => undefined);
      return result;
    },
  };
}
