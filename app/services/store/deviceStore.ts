import type { DeviceDatabases, SqlStatement } from '../../../bridge/device.ts';
import { localDatabase, localTables } from '../../../bridge/storage.ts';
import type { DataRow, LocalStore } from './localStore.ts';

/** The phone's own database, shared with the shell. */
export async function openDeviceStore(databases: DeviceDatabases): Promise<LocalStore> {
  const database = await databases.openDatabase(localDatabase);
  await database.transaction(localTables.map((sql) => [sql]));

  const run = async (...statement: SqlStatement) => (await database.transaction([statement]))[0]!.rows;
  const rows = async (...statement: SqlStatement) => (await run(...statement)) as unknown as DataRow[];
  const others = (ids: readonly string[]) => `id NOT IN (${ids.map(() => '?').join(', ')})`;

  return {
    async readParam(id) {
      const [row] = await run('SELECT value FROM params WHERE id = ?', [id]);
      return (row?.['value'] ?? null) as string | null;
    },
    async writeParam(id, value) {
      await run('INSERT OR REPLACE INTO params (id, value) VALUES (?, ?)', [id, value]);
    },
    async keepParams(ids) {
      await run(`DELETE FROM params WHERE ${others(ids)}`, ids);
    },
    readRows: (type) => rows('SELECT id, value, type, load FROM data WHERE type = ?', [type]),
    async writeRows(written) {
      await database.transaction(
        written.map(({ id, value, type, load }) => [
          'INSERT OR REPLACE INTO data (id, display, value, type, load) VALUES (?, ?, ?, ?, ?)',
          [id, id, value, type, load],
        ]),
      );
    },
    async keepRows(ids) {
      await run(`DELETE FROM data WHERE ${others(ids)}`, ids);
    },
  };
}
