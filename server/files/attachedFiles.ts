import type { Db } from '../db.ts';

/** What a file belongs to. */
export type Owner = 'event' | 'email';
interface AttachedFile {
  readonly id: number;
  readonly fileName: string;
}

export function attach(
  db: Db,
  owner: Owner,
  ownerId: string,
  fileName: string,
  content: Buffer,
): AttachedFile {
  const { lastInsertRowid } = db
    .prepare('INSERT INTO _file (owner, owner_id, name, content) VALUES (?, ?, ?, ?)')
    .run(owner, ownerId, fileName, content);
  return { id: Number(lastInsertRowid), fileName };
}

/** The files of an event or e-mail, in the order in which they were attached. */
export const filesOf = (db: Db, owner: Owner, ownerId: string | number): AttachedFile[] =>
  db
    .prepare('SELECT id, name AS fileName FROM _file WHERE owner = ? AND owner_id = ? ORDER BY id')
    .all(owner, String(ownerId)) as unknown as AttachedFile[];

interface StoredFile {
  readonly name: string;
  readonly content: Uint8Array;
  readonly owner: Owner;
  readonly ownerId: string;
}

export const contentOf = (db: Db, id: number): StoredFile | undefined =>
  db.prepare('SELECT name, content, owner, owner_id AS ownerId FROM _file WHERE id = ?').get(id) as
    StoredFile | undefined;

export const detach = (db: Db, owner: Owner, id: number): boolean =>
  db.prepare('DELETE FROM _file WHERE owner = ? AND id = ?').run(owner, id).changes > 0;
