import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

/** The default exports of a folder's files, so that a new area adds its file and changes no list. */
export async function defaultsOf<T>(folder: string): Promise<{ name: string; value: T }[]> {
  const path = join(import.meta.dirname, folder);
  const files = (await readdir(path))
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .sort();
  return Promise.all(
    files.map(async (file) => {
      const { default: value } = (await import(pathToFileURL(join(path, file)).href)) as { default?: T };
      if (!value) throw new Error(`server/${folder}/${file} has no default export`);
      return { name: `${folder}/${file}`, value };
    }),
  );
}
