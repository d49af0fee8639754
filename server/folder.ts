import { globSync } from 'node:fs';
import { basename, join } from 'node:path';
import { pathToFileURL } from 'node:url';

/**
 * The default exports of the files that fit a pattern, so that a new one changes no list. They come in the order of
 * their names, whatever their areas: rules run in it.
 */
export async function defaultsOf<T>(pattern: string): Promise<{ name: string; value: T }[]> {
  const files = globSync(pattern, { cwd: import.meta.dirname }).sort((a, b) =>
    basename(a) < basename(b) ? -1 : 1,
  );
  return Promise.all(
    files.map(async (name) => {
      const path = join(import.meta.dirname, name);
      const { default: value } = (await import(pathToFileURL(path).href)) as { default?: T };
      if (!value) throw new Error(`server/${name} has no default export`);
      return { name, value };
    }),
  );
}
