import { createHash } from 'node:crypto';
import type { TypeName } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { refuse } from '../errors.ts';
import { types, type Type } from './model.ts';

/** One entity as save bundles carry it. */
interface Entity {
  readonly [field: string]: unknown;
  readonly id?: unknown;
  readonly entityAspect: { entityTypeName: string; entityState: string; originalValuesMap: object };
}

/** What the fields of a change held before; earlier clients don't say it. */
export type Former = Readonly<Record<string, unknown>> | null;

const name = String.raw`(\w+)`;
/** A quoted text in which a quote and a backslash stand twice, or NULL. Written for photos: sign by sign, one would exhaust the stack. */
const literal = String.raw`(?:'[^'\\]*(?:(?:''|\\\\)[^'\\]*)*'|NULL)`;
const list = (item: string) => String.raw`(${item}(?:, ${item})*)`;

const insert = new RegExp(
  `^INSERT INTO ${name} \\(${list(String.raw`\w+`)}\\) VALUES \\(${list(literal)}\\);$`,
);
const update = new RegExp(
  `^UPDATE ${name} SET ${list(String.raw`\w+ = ${literal}`)} WHERE id = (${literal});$`,
);
const remove = new RegExp(`^DELETE FROM ${name} WHERE id = (${literal});$`);

/**
 * Changes made without a connection, which clients send as text: a row added, changed or deleted by its `id`. Nothing of
 * the text is ever run; what it says becomes a save bundle. New rows that come again in the same text are stored once;
 * a change that comes again may be meant, after others.
 */
export function bundleOf(statements: readonly string[], db: Db, former: readonly Former[] = []) {
  const adds = statements.some((statement) => statement.startsWith('INSERT'));
  const tag = adds && createHash('sha256').update(JSON.stringify(statements)).digest('hex');
  // What another device has deleted meanwhile can't be changed any more; the rest is worth having.
  const isThere = ({ id, entityAspect: { entityState, entityTypeName } }: Entity) =>
    entityState !== 'Modified' || !!db.one(entityTypeName as TypeName, { id: id as never });
  const entities = statements.map((statement, i) => entityOf(statement, i, former[i]));
  return { entities: entities.filter(isThere), saveOptions: { tag } };
}

function entityOf(statement: string, index: number, former: Former = null): Entity {
  const added = insert.exec(statement);
  if (added) {
    const [, table, columns, values] = added as unknown as [string, string, string, string];
    const type = typeOf(table);
    const given = literalsOf(values);
    const fields = columns.split(', ');
    if (fields.length !== given.length) refuse(`Autant de valeurs que de colonnes : ${table}.`);
    const row = Object.fromEntries(fields.map((field, i) => [field, given[i]]));
    // The server gives numbers to rows that come without one.
    return entity(type, 'Added', type.numbered ? { id: -1 - index, ...row } : row);
  }
  const changed = update.exec(statement);
  if (changed) {
    const [, table, assignments, id] = changed as unknown as [string, string, string, string];
    const fields = [...assignments.matchAll(new RegExp(`(\\w+) = (${literal})`, 'g'))];
    const row = Object.fromEntries(fields.map(([, field, value]) => [field, valueOf(value!)]));
    const before = Object.fromEntries(Object.keys(row).map((field) => [field, former?.[field]]));
    return entity(typeById(table), 'Modified', { ...row, id: valueOf(id) }, before);
  }
  const deleted = remove.exec(statement);
  if (deleted) return entity(typeById(deleted[1]!), 'Deleted', { id: valueOf(deleted[2]!) });
  return refuse(`Modification illisible : ${statement.slice(0, 60)}`);
}

const typeOf = (table: string): Type => {
  const type = types.get(table);
  return type?.service === 'Breeze' ? type : refuse(`« ${table} » est inconnu.`);
};

const typeById = (table: string): Type => {
  const type = typeOf(table);
  return type.key.join() === 'id' ? type : refuse(`« ${table} » n'a pas de clé « id ».`);
};

const entity = (type: Type, entityState: string, row: object, originalValuesMap: object = {}): Entity => ({
  ...row,
  entityAspect: { entityTypeName: type.name, entityState, originalValuesMap },
});

const literalsOf = (values: string) => (values.match(new RegExp(literal, 'g')) ?? []).map(valueOf);

const valueOf = (text: string): string | null =>
  text === 'NULL' ? null : text.slice(1, -1).replaceAll("''", "'").replaceAll('\\\\', '\\');
