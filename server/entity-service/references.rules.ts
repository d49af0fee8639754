import type { Db } from '../db.ts';
import { rules } from '../rules.ts';
import { quote } from '../sql.ts';
import { twinsOf } from './meanwhile.ts';
import { types, type Relation, type Type } from './model.ts';

type Key = string | number;
type Values = Readonly<Record<string, Key | null>>;

/** What holds for rows of every type, whoever writes them: none names what is gone, and there is one where one can be. */
export default rules((on) => {
  const targets = new Set([...types.values()].flatMap(named).map(({ to }) => to));
  for (const type of types.values()) {
    const name = type.name as 'personne';
    if (targets.has(type)) {
      on.saved(name, ({ db, state, row }) => {
        if (state === 'Deleted') remember(db, type, row as Values);
      });
    }
    const relations = named(type);
    if (!relations.length && !type.unique.length) continue;
    on.saved(name, ({ db, user, refuse, state, row, old }) => {
      if (!user || state === 'Deleted') return;
      const isNew = (field: string) => (row as Values)[field] !== (old as Values | null)?.[field];
      for (const { from, to, target } of relations) {
        const key = isNew(from) && (row as Values)[from];
        if (key && !isThere(db, to, target, key)) {
          const gone = nameOfGone(db, to, key);
          if (gone) refuse(`${gone} a été supprimé entre-temps.`, from as 'id');
        }
      }
      if (type.unique.some(isNew) && twinsOf(db, type, row as never).length)
        refuse('Il y en a déjà un pareil.', type.unique.at(-1) as 'id');
    });
  }
});

/** Attendance and schedules name planned days that a model gives, and that come and go with it. */
const named = ({ relations }: Type): Relation[] =>
  [...relations.values()].filter(({ owned, to }) => owned && to.name !== 'horaire');

/** The field by which people know a row of a list. */
const labelOf = ({ fields }: Type): string | undefined =>
  fields.has('personne_id') ? undefined : ['description', 'titre', 'nom'].find((field) => fields.has(field));

const isThere = (db: Db, { name }: Type, field: string, key: Key): boolean =>
  !!db.prepare(`SELECT 1 FROM ${quote(name)} WHERE ${quote(field)} = ?`).get(key);

function remember(db: Db, type: Type, row: Values): void {
  const label = labelOf(type);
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
  return known && (known['name'] ? `« ${String(known['name'])} »` : 'Ce qui est choisi ici');
}
