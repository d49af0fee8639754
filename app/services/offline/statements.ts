import { type DataProperty, DataType, type MetadataStore } from 'breeze-client';
import type { BundleRow } from '#kit/entities/bundles';
import { asTold, withDays } from '#kit/entities/days';
import { houseTime } from '#kit/timing/house';
import { type StoredRow, typeOf } from '../store/text.ts';

/** The changed entities of a change set, as a save bundle carries them. */
export function changesOf({ row, data }: StoredRow, store: MetadataStore): BundleRow[] {
  const type = store.getAsEntityType(typeOf(row), true);
  const entities = (type && data.entityGroupMap[type.name]?.entities) ?? [];
  return entities
    .map((entity) => ({
      ...entity,
      entityAspect: { ...entity.entityAspect, entityTypeName: type.name },
    }))
    .filter((change) => statementOf(change, store));
}

/** The changes of a change set as text statements, one for each changed entity. */
export const statementsOf = (set: StoredRow, store: MetadataStore): string[] =>
  changesOf(set, store).map((change) => statementOf(change, store)!);

/** What a changed entity replaces, as the server told it; nothing for a new one. */
export function formerOf({ entityAspect }: BundleRow, store: MetadataStore): object | null {
  const { entityTypeName, originalValuesMap } = entityAspect;
  if (!originalValuesMap) return null;
  const type = store.getAsEntityType(entityTypeName);
  const isTime = (name: string) => type.getDataProperty(name)?.dataType === DataType.DateTime;
  const values = Object.entries(originalValuesMap);
  return asTold(
    Object.fromEntries(
      values.map(([name, value]) => [name, value && isTime(name) ? new Date(String(value)) : value]),
    ),
  );
}

export function statementOf(entity: BundleRow, store: MetadataStore): string | undefined {
  const { entityState, entityTypeName, originalValuesMap = {} } = entity.entityAspect;
  const type = store.getAsEntityType(entityTypeName);
  const table = type.shortName;
  /** The columns that the entity gives, with their values as text literals. */
  const columns = (names: readonly string[]) =>
    names
      .map((name) => type.getDataProperty(name))
      .filter((property) => property !== null)
      .map((property) => [property.name, literal(entity[property.name], property)] as const);

  const byKey = `WHERE id = ${literal(entity['id'], type.getDataProperty('id'))}`;
  if (entityState === 'Added') {
    const added = columns(Object.keys(entity)).filter(
      ([name, value]) => value !== 'NULL' && !(name === 'id' && isTemporary(entity)),
    );
    const values = added.map(([, value]) => value).join(', ');
    return `INSERT INTO ${table} (${added.map(([name]) => name).join(', ')}) VALUES (${values});`;
  }
  if (entityState === 'Modified') {
    const changed = columns(Object.keys(originalValuesMap));
    if (!changed.length) return undefined;
    return `UPDATE ${table} SET ${changed.map((pair) => pair.join(' = ')).join(', ')} ${byKey};`;
  }
  return entityState === 'Deleted' ? `DELETE FROM ${table} ${byKey};` : undefined;
}

/** The server gives such a row its key. */
const isTemporary = ({ id }: BundleRow) => typeof id === 'number' && id < 0;

/** Every value travels as a quoted text, in which the database reads quotes and backslashes as signs of its own. */
function literal(value: unknown, property?: DataProperty | null): string {
  if (value === null || value === undefined) return 'NULL';
  const text = property?.dataType === DataType.DateTime ? moment(new Date(String(value)), property) : value;
  return `'${String(text).replaceAll('\\', '\\\\').replaceAll("'", "''")}'`;
}

/** As the house reads it, also where the device is in another zone: days and times of day stay what they are. */
function moment(time: Date, { name, parentType }: DataProperty): string {
  const sent = withDays({ [name]: time as Date | string }, parentType.shortName)[name]!;
  // Swedes write dates as databases do: 2026-03-05 09:30:00.
  return (typeof sent === 'string' ? time : houseTime(sent)).toLocaleString('sv');
}
