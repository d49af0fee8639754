import { type SqlStatement, currentDevice } from '#bridge/device';
import { localDatabase } from '#bridge/storage';

/** Base 64, by person; null for who has none. */
export type Photos = Readonly<Record<string, string | null>>;

const table: SqlStatement = ['CREATE TABLE IF NOT EXISTS photos (id TEXT PRIMARY KEY, photo TEXT)'];

async function run(...statements: readonly SqlStatement[]) {
  try {
    const database = await currentDevice()?.database?.openDatabase(localDatabase);
    return (await database?.transaction([table, ...statements]))?.at(-1)?.rows ?? [];
  } catch (error) {
    console.error(error);
    return [];
  }
}

/** The photos that a phone keeps between two starts, in its database; other devices keep none. */
export async function readPhotos(): Promise<Photos> {
  const rows = await run(['SELECT id, photo FROM photos']);
  return Object.fromEntries(rows.map(({ id, photo }) => [id, photo as string]));
}

/** The others stay. Photos that can't be kept are loaded again at the next start. */
export async function keepPhotos(photos: Photos): Promise<void> {
  await run(
    ...Object.entries(photos).map(([id, photo]): SqlStatement =>
      photo
        ? ['INSERT OR REPLACE INTO photos (id, photo) VALUES (?, ?)', [id, photo]]
        : ['DELETE FROM photos WHERE id = ?', [id]],
    ),
  );
}

/** All of them; the next start loads them anew. */
export async function deletePhotos(): Promise<void> {
  await run(['DELETE FROM photos']);
}
