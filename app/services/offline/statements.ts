import { type DataProperty, DataType, type MetadataStore } from 'breeze-client';
import { type ExportedEntity, type StoredRow, typeOf } from '../store/text.ts';

/** The changes of a change set as text statements, one for each changed entity. */
export function statementsOf({ row, data }: StoredRow, store: MetadataStore): string[] {
  const table = typeOf(row);
  const type = store.getAsEntityType(table, true);
  const group = type && data.entityGroupMap[type.name];
  if (!group) return [];

  /** The columns that an entity gives, with their values as text literals. */
  const columns = (entity: ExportedEntity, names: readonly string[]) =>
    names
      .map((name) => type.getDataProperty(name))
      .filter((property) => property !== null)
      .map((property) => [property.name, literal(entity[property.name], property)] as const);

  return group.entities.flatMap((entity): string[] => {
    const { entityState, originalValuesMap = {} } = entity.entityAspect;
    const byKey = `WHERE id = ${literal(entity['id'], type.getDataProperty('id'))}`;
    if (entityState === 'Added') {
      const added = columns(entity, Object.keys(entity)).filter(
        ([name, value]) => value !== 'NULL' && !(name === 'id' && isTemporary(entity)),
      );
      const values = added.map(([, value]) => value).join(', ');
      return [`INSERT INTO ${table} (${added.map(([name]) => name).join(', ')}) VALUES (${values});`];
    }
    if (entityState === 'Modified') {
      const changed = columns(entity, Object.keys(originalValuesMap));
      if (!changed.length) return [];
      return [`UPDATE ${table} SET ${changed.map((pair) => pair.join(' = ')).join(', ')} ${byKey};`];
    }
    return entityState === 'Deleted' ? [`DELETE FROM ${table} ${byKey};`] : [];
  });
}

/** The server gives such a row its key. */
const isTemporary = ({ id }: ExportedEntity) => typeof id === 'number' && id < 0;

/** Every value travels as a quoted text, in which the database reads quotes and backslashes as signs of its own. */
function literal(value: unknown, property?: DataProperty | null): string {
  if (value === null || value === undefined) return 'NULL';
  // Swedes write dates as databases do: 2026-03-05 09:30:00.
  const text =
    property?.dataType === DataType.DateTime ? new Date(String(value)).toLocaleString('sv') : String(value);
  return `'${text.replaceAll('\\', '\\\\').replaceAll("'", "''")}'`;
}
