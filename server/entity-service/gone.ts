import type { Db } from '../db.ts';
import { quote } from '../sql.ts';
import type { Relation, Type } from './model.ts';

type Key = string | number;
export type Values = Readonly<Record<string, Key | null>>;

/** Attendance and schedules name planned days that a model gives, and that come and go with it. */
export const named = ({ relations }: Type): Relation[] =>
  [...relations.values()].filter(({ owned, to }) => owned && to.name !== 'horaire');

/** The field by which people know a row of a list. */
const labelOf = ({ fields }: Type): string | undefined =>
  fields.has('personne_id') ? undefined : ['description', 'titre', 'nom'].find((field) => fields.has(field));

const isThere = (db: Db, { name }: Type, field: string, key: Key): boolean =>
  !!db.prepare(`SELECT 1 FROM ${quote(name)} WHERE ${quote(field)} = ?`).get(key);

/** Who still names it is told what it was. */
export function remember(db: Db, type: Type, row: Values): void {
  // Whose file is gone is for nobody to learn by naming its key.
  const label = type.name === 'personne' ? undefined : labelOf(type);
  const words = label ? [row['prenom'], row[label]].filter(Boolean).join(' ') : '';
  db.prepare('INSERT OR REPLACE INTO _gone (type, key, name) VALUES (?, ?, ?)').run(
    type.name,
    row[type.key[0]!]!,
    words,
  );
}

/** Nothing, when such a row has never been there: other services give keys of their own. */
function nameOfGone(db: Db, { name }: Type, key: Key): string | undefined {
  const known = db.prepare('SELECT name FROM _gone WHERE type = ? AND key = ?').get(name, key);
  if (!known) return undefined;
  if (name === 'personne') return 'Ce dossier';
  return known['name'] ? `« ${String(known['name'])} »` : 'Ce qui est choisi ici';
}

/** What a row names there and somebody has deleted, in words; undefined when it stands. */
export function goneAt(db: Db, { from, to, target }: Relation, row: Values): string | undefined {
  const key = row[from];
  const gone = key && !isThere(db, to, target, key) && nameOfGone(db, to, key);
  return gone ? `${gone} a été supprimé entre-temps.` : undefined;
}
