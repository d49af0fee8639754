import { alike } from '#kit/values/same';
import type { Db } from '../db.ts';
import { join, quote, Sql, sql, type SqlValue } from '../sql.ts';
import type { Item } from './bundle.ts';
import type { Type } from './model.ts';
import type { Meanwhile } from './refusals.ts';
import type { Sight } from './sight.ts';

type Columns = Readonly<Record<string, SqlValue>>;

/** Fields that hold neither what the client read nor what it wants: saving them would take somebody else's words away. */
export function changedMeanwhile(sight: Sight, item: Item): Meanwhile[] {
  const { type, state, row, before } = item;
  const fields =
    state === 'Modified' ? Object.keys(before).filter((field) => !type.lastHolds(field, row[field])) : [];
  const stored = fields.length ? sight.read(type, row) : undefined;
  return fields
    .filter((field) => stored && !alike(stored[field], before[field]) && !alike(stored[field], row[field]))
    .map((field) => ({ item, field, stored: stored![field]! }));
}

/** The rows with the values of this one that only one row may have. */
export function twinsOf(db: Db, { name, key, fields, unique }: Type, row: Columns): Columns[] {
  if (!unique.length || unique.some((field) => !row[field])) return [];
  const same = unique.map((field) => {
    const column = new Sql(quote(field));
    return fields.get(field) === 'DateTime'
      ? sql`substr(${column}, 1, 10) = ${String(row[field]).slice(0, 10)}`
      : sql`${column} = ${row[field]}`;
  });
  const { text, values } = sql`SELECT * FROM ${new Sql(quote(name))} WHERE ${join(same, ' AND ')}`;
  const rows = db.prepare(text).all(...values) as Columns[];
  return rows.filter((other) => key.some((field) => other[field] !== row[field]));
}

/** What a second person adds where one row can be becomes a change of the row that is there. */
export function asChangeOf(twin: Columns, { type, row, before, ...item }: Item): Item {
  const common = [...type.key, ...type.unique];
  const isAnswer = (field: string) => type.zeroSays.includes(field);
  const isSaid = ([field, value]: [string, SqlValue]) =>
    field in type.begins ? value !== type.begins[field] : value || isAnswer(field);
  const said = Object.entries(row).filter((one) => isSaid(one) && !common.includes(one[0]));
  // She has found nothing there; an answer stands against any other one.
  const found = said.map(([field, value]) => [field, isAnswer(field) ? value : null]);
  return {
    ...item,
    type,
    state: 'Modified',
    row: {
      ...Object.fromEntries(said),
      ...Object.fromEntries(type.key.map((field) => [field, twin[field]!])),
    },
    before: { ...Object.fromEntries(found), ...before },
  };
}
