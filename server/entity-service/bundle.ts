import type { State } from '../db.ts';
import type { SqlValue } from '../sql.ts';
import { types, type Type } from './model.ts';
import { refusedSave } from './refusals.ts';
import { toColumn } from './values.ts';

/** One entity of a save bundle. */
export interface Item {
  readonly type: Type;
  readonly state: State;
  /** All fields of a new row, the changed ones of another, and always the key. */
  readonly row: Record<string, SqlValue>;
  /** What the changed fields held when the client read them, where it says so. */
  readonly before: Readonly<Record<string, SqlValue>>;
  /** All fields as the client has them, changed or not. */
  readonly seen: Readonly<Record<string, SqlValue>>;
  /** The key as the client knows it: its errors are found by it. */
  readonly sentKey: readonly unknown[];
}

type Json = Readonly<Record<string, unknown>>;
const isRecord = (value: unknown): value is Json =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export function readBundle(bundle: unknown): { items: Item[]; tag: string | undefined } {
  if (!isRecord(bundle) || !Array.isArray(bundle['entities'])) throw broken('liste « entities » absente');
  const options = bundle['saveOptions'];
  const tag = isRecord(options) && typeof options['tag'] === 'string' ? options['tag'] : undefined;
  return { items: bundle['entities'].map(readItem), tag: tag || undefined };
}

function readItem(entity: unknown): Item {
  const aspect = isRecord(entity) ? entity['entityAspect'] : undefined;
  if (!isRecord(entity) || !isRecord(aspect)) throw broken('« entityAspect » absent');
  const { entityTypeName } = aspect;
  const name = typeof entityTypeName === 'string' ? entityTypeName.split(':')[0]! : '';
  const type = types.get(name) ?? fail(`type « ${name} » inconnu`);
  const state = stateOf(aspect['entityState']);

  const row: Record<string, SqlValue> = {};
  for (const [field, value] of Object.entries(entity)) {
    if (field === 'entityAspect' || field === '__unmapped') continue;
    const kind = type.fields.get(field) ?? fail(`${name} n'a pas de champ « ${field} »`);
    const stored = toColumn(kind, value);
    row[field] = stored === undefined ? fail(`${name}.${field} : valeur invalide`) : stored;
  }
  for (const field of type.key) if ((row[field] ?? null) === null) fail(`${name} sans clé « ${field} »`);

  // Two devices may change different fields of one row, so only the changed ones are written.
  const before = aspect['originalValuesMap'];
  const changed = isRecord(before) ? Object.keys(before).filter((field) => field in row) : [];
  const originals = changed
    .map((field) => [field, (before as Json)[field]] as const)
    .filter(([, value]) => value !== undefined)
    .map(([field, value]) => [field, toColumn(type.fields.get(field)!, value) ?? null]);
  const kept = state === 'Modified' && changed.length ? [...type.key, ...changed] : Object.keys(row);
  return {
    type,
    state,
    row: Object.fromEntries(kept.map((field) => [field, row[field]!])),
    before: Object.fromEntries(originals),
    seen: row,
    sentKey: type.key.map((field) => entity[field]),
  };
}

function stateOf(value: unknown): State {
  return value === 'Added' || value === 'Modified' || value === 'Deleted'
    ? value
    : fail(`état « ${typeof value === 'string' ? value : ''} »`);
}

const broken = (problem: string) => refusedSave(`Enregistrement illisible : ${problem}.`);
const fail = (problem: string): never => {
  throw broken(problem);
};
