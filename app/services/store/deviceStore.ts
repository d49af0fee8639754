import type { DeviceDatabases, SqlStatement } from '#bridge/device';
import { localDatabase, localTables } from '#bridge/storage';
import type { DataRow, LocalStore } from './localStore.ts';

/** The phone's own database, shared with the shell. */
export async function openDeviceStore(databases: DeviceDatabases): Promise<LocalStore> {
  const database = await databases.openDatabase(localDatabase);
  await database.transaction(localTables.map((sql) => [sql]));

  const run = async (...statement: SqlStatement) => (await database.transaction([statement]))[0]!.rows;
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
    async readRows(type) {
      const rows = await run('SELECT id, value, type, load FROM data WHERE type = ?', [type]);
      return rows as unknown as DataRow[];
    },
    async writeRows(rows) {
      await database.transaction(rows.map(written));
    },
    async replaceRows(rows, kept) {
      const ids = [...rows.map(({ id }) => id), ...kept];
      await database.transaction([...rows.map(written), [`DELETE FROM data WHERE ${others(ids)}`, ids]]);
    },
    async deleteCopies() {
      await run("DELETE FROM data WHERE type = 'read'");
    },
  };
}

const written = ({ id, value, type, load }: DataRow): SqlStatement => [
  'INSERT OR REPLACE INTO data (id, display, value, type, load) VALUES (?, ?, ?, ?, ?)',
  [id, id, value, type, load],
];
