import {
  type Entity,
  EntityKey,
  type EntityManager,
  type EntityType,
  type MappingContext,
} from 'breeze-client';

type Raw = Readonly<Record<string, unknown>>;

/** The saves that have arrived so far. */
let count = 0;
/** How many had arrived when a query left. */
const before = new WeakMap<MappingContext, number>();
/** The rows that were saved, by type and key, each with its last save. */
const saved = new WeakMap<EntityManager, Map<string, number>>();

export const noteQuery = (context: MappingContext): void => void before.set(context, count);

export function noteSaved(manager: EntityManager, entities: readonly Entity[]): void {
  const rows = saved.get(manager) ?? new Map<string, number>();
  saved.set(manager, rows);
  count++;
  for (const entity of entities) rows.set(nameOf(entity.entityType, entity as unknown as Raw), count);
}

/** Whether the row was saved while the query travelled: its answer may be older than the save. */
export function isOutdated(context: MappingContext, type: EntityType, node: Raw): boolean {
  const known = before.get(context) ?? count;
  if (known === count) return false;
  return (saved.get(context.entityManager)?.get(nameOf(type, node)) ?? 0) > known;
}

/** The cached row that an answer tells of. */
export const findRow = (manager: EntityManager, type: EntityType, node: Raw): Entity | null =>
  manager.getEntityByKey(
    new EntityKey(
      type,
      type.keyProperties.map(({ name }) => node[name]),
    ),
  );

/** The row as the cache has it, in the form of an answer; none when it was deleted. */
export function cachedRow({ entityManager }: MappingContext, type: EntityType, node: Raw): Raw | null {
  const entity = findRow(entityManager, type, node);
  return (
    entity &&
    Object.fromEntries(type.dataProperties.map(({ name }) => [name, entity.getProperty!(name) as unknown]))
  );
}

const nameOf = (type: EntityType, row: Raw): string =>
  [type.shortName, ...type.keyProperties.map(({ name }) => row[name])].join(' ');
