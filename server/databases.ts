import { mkdirSync } from 'node:fs';
import { dirname, parse } from 'node:path';
import type { DatabaseSync } from 'node:sqlite';
import { clientNames, type ClientName } from './accounts/clients.ts';
import { Db, openDatabase } from './db.ts';

export interface Databases {
  /** Accounts, tokens and the outbox. */
  readonly common: DatabaseSync;
  /** The clients share no row, so each has its own file beside the common one. */
  readonly databases: Readonly<Record<ClientName, Db>>;
}

export function openDatabases(file: string): Databases {
  const { dir, name, ext } = parse(file);
  const inMemory = file === ':memory:';
  if (!inMemory && dir) {
    try {
      mkdirSync(dirname(file), { recursive: true });
    } catch {
      // The file that can't be opened in it tells.
    }
  }
  const fileOf = (client: ClientName) => (inMemory ? file : `${dir && `${dir}/`}${name}-${client}${ext}`);
  return {
    common: openDatabase(file),
    databases: Object.fromEntries(clientNames.map((client) => [client, new Db(fileOf(client))])) as Record<
      ClientName,
      Db
    >,
  };
}
