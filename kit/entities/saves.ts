import {
  type DataProperty,
  type Entity,
  EntityState,
  type KeyMapping,
  type MappingContext,
  type QueryResult,
  type SaveBundle,
  type SaveContext,
  type SaveResult,
  config,
} from 'breeze-client';
import { DataServiceWebApiAdapter } from 'breeze-client/adapter-data-service-webapi';
import { alike, same } from '../values/same.ts';
import { asTold, withDays } from './days.ts';
import { noteQuery, noteSaved } from './lastSaves.ts';

/** What a row in a bundle says of itself. */
interface Sending {
  readonly originalValuesMap: object;
}

/** An entity as it left for the server. */
interface Sent {
  readonly entity: Entity;
  readonly state: EntityState;
  readonly values: ReadonlyMap<DataProperty, unknown>;
  deleted?: boolean;
}

const onTheWay = new WeakMap<Entity, Sent>();

/** Deletes an entity, also one whose first save is still on its way: the next save then deletes it on the server. */
export function markDeleted(entity: Entity): void {
  const sent = onTheWay.get(entity);
  if (sent) sent.deleted = true;
  entity.entityAspect.setDeleted();
}

/** Undoes what is not saved of these entities alone; new ones leave the cache. */
export function takeBack(entities: readonly object[]): void {
  const deleted = (entities as readonly Entity[]).filter(({ entityAspect }) =>
    entityAspect.entityState.isDeleted(),
  );
  for (const { entityAspect } of entities as readonly Entity[]) {
    if (!entityAspect.entityState.isDetached()) entityAspect.rejectChanges();
  }
  deleted.forEach(relateOnce);
}

/** Where a row comes back together with those that belong to it, the library may have related these twice. */
function relateOnce(entity: Entity): void {
  for (const { name, isScalar } of entity.entityType.navigationProperties) {
    if (isScalar) continue;
    const related = entity.getProperty!(name) as Entity[];
    const once = [...new Set(related)];
    // The list's own method would take the row away from its parent.
    if (once.length < related.length) Array.prototype.splice.call(related, 0, related.length, ...once);
  }
}

/** Changes a field for somebody who found `former` there: where something else stands by now, the save asks her. */
export function writeOver<E extends object, F extends keyof E>(
  row: E,
  field: F,
  value: E[F],
  former: E[F],
): void {
  row[field] = value;
  Object.assign((row as unknown as Entity).entityAspect.originalValues, { [field]: former });
}

/** Has the next save say what stands in these fields, changed or not: whoever signs it means all of it. */
export function sendAlong<E extends object>(row: E, fields: readonly (keyof E & string)[]): void {
  const { entityAspect } = row as unknown as Entity;
  if (entityAspect.entityState.isAdded()) return;
  const originals = entityAspect.originalValues as Record<string, unknown>;
  for (const field of fields) if (!(field in originals)) originals[field] = row[field];
  entityAspect.setModified();
}

/** Takes over what the server has stored by itself: there is nothing to save of it, nor to take back. */
export function takeOver<E extends object>(row: E, values: Partial<E>): void {
  const { entityAspect, setProperty } = row as unknown as Entity;
  const wasUnchanged = entityAspect.entityState.isUnchanged();
  const originals = entityAspect.originalValues as Record<string, unknown>;
  for (const [name, value] of Object.entries(values)) {
    setProperty!.call(row, name, value);
    delete originals[name];
  }
  if (wasUnchanged) entityAspect.acceptChanges();
}

/**
 * Saves that leave their entities free. The client by itself forbids deleting and undoing while a bundle is on its way,
 * and loses the edits made meanwhile; here they stay pending for the next save.
 */
export class SavingAdapter extends DataServiceWebApiAdapter {
  static override register(): SavingAdapter {
    config.registerAdapter('dataService', SavingAdapter as never);
    return config.initializeAdapterInstance('dataService', 'webApi', true) as SavingAdapter;
  }

  override executeQuery(context: MappingContext): Promise<QueryResult> {
    noteQuery(context);
    return super.executeQuery(context);
  }

  override _prepareSaveBundle(context: SaveContext, bundle: SaveBundle): SaveBundle {
    const prepared = super._prepareSaveBundle(context, bundle) as SaveBundle & { entities: object[] };
    prepared.entities = (prepared.entities as (object & { entityAspect: Sending })[]).map((row, i) => {
      const type = bundle.entities[i]!.entityType.shortName;
      const originalValuesMap = asTold(row.entityAspect.originalValuesMap);
      return { ...withDays(row, type), entityAspect: { ...row.entityAspect, originalValuesMap } };
    }) as never;
    return prepared;
  }

  override saveChanges(context: SaveContext, bundle: SaveBundle): Promise<SaveResult> {
    const sent = bundle.entities.map(leave);
    const merge = context.processSavedEntities;
    context.processSavedEntities = (result) => arrive(context, sent, result, merge);
    const answer = super.saveChanges(context, bundle);
    for (const { entityAspect } of bundle.entities) entityAspect.isBeingSaved = false;
    return answer.finally(() => bundle.entities.forEach((entity) => onTheWay.delete(entity)));
  }
}

function leave(entity: Entity): Sent {
  const { dataProperties } = entity.entityType;
  const sent = {
    entity,
    state: entity.entityAspect.entityState,
    values: new Map(dataProperties.map((property) => [property, entity.getProperty!(property.name)])),
  };
  onTheWay.set(entity, sent);
  return sent;
}

/** Takes over the server's answer, then brings back what changed since the bundle left. */
function arrive(
  { entityManager: manager }: SaveContext,
  sent: readonly Sent[],
  result: SaveResult,
  merge: (result: SaveResult) => Entity[],
): Entity[] {
  const later = sent
    .filter(({ state }) => !state.isDeleted())
    .map((one) => ({ ...one, edits: editsOf(one) }));
  for (const one of later) {
    const { entityAspect } = one.entity;
    if (entityAspect.entityState.isDeleted()) {
      one.deleted = true;
      entityAspect.rejectChanges();
    } else if (one.deleted && entityAspect.entityState.isDetached()) {
      manager.attachEntity(one.entity, one.state);
    }
  }
  const restored = sent.filter(({ state, entity: { entityAspect } }) => {
    const { entityState } = entityAspect;
    return state.isDeleted() && !entityState.isDeleted() && !entityState.isDetached();
  });
  // A cache that was emptied meanwhile no longer knows the temporary keys.
  result.keyMappings = result.keyMappings.filter(
    ({ entityTypeName, tempValue }) => manager.getEntityByKey(entityTypeName, tempValue) !== null,
  );
  // A load may have brought a new row before the answer that names its key.
  for (const { entityTypeName, realValue } of result.keyMappings)
    manager.getEntityByKey(entityTypeName, realValue)?.entityAspect.setDetached();
  const saved = merge(result);
  noteSaved(
    manager,
    sent.map(({ entity }) => entity),
  );
  for (const { entity, deleted, edits, values } of later) {
    if (entity.entityAspect.entityState.isDetached()) continue;
    if (deleted) entity.entityAspect.setDeleted();
    else
      for (const [property, value] of edits) {
        const sentValue = real(property, values.get(property), result);
        goOn(entity, property.name, real(property, value, result), sentValue);
      }
  }
  for (const { entity } of restored) entity.entityAspect.setEntityState(EntityState.Added);
  return saved;
}

/**
 * Writes again what was changed since the bundle left. Where somebody else's words have joined the sent ones meanwhile,
 * it goes on from both; where hers have taken their place, the next save asks.
 */
function goOn(entity: Entity, field: string, value: unknown, sent: unknown): void {
  const now = entity.getProperty!(field) as unknown;
  const isJoined = typeof now === 'string' && typeof sent === 'string' && !!sent && now.includes(sent);
  if (isJoined)
    entity.setProperty!(
      field,
      now.replace(sent, () => String(value ?? '')),
    );
  else if (same(now, sent) || alike(now, sent)) entity.setProperty!(field, value);
  else writeOver(entity as unknown as Record<string, unknown>, field, value, sent);
}

function editsOf({ entity, values }: Sent): [DataProperty, unknown][] {
  if (entity.entityAspect.entityState.isDetached()) return [];
  return [...values.keys()]
    .filter((property) => !property.isPartOfKey)
    .map((property): [DataProperty, unknown] => [property, entity.getProperty!(property.name)])
    .filter(([property, value]) => !same(value, values.get(property)));
}

/** The key that a row of this save has received, when the value is its temporary one. */
export function real(
  property: DataProperty,
  value: unknown,
  { keyMappings }: Pick<SaveResult, 'keyMappings'>,
): unknown {
  const type = property.relatedNavigationProperty?.entityType.name;
  const found = keyMappings.find((key: KeyMapping) => key.entityTypeName === type && key.tempValue === value);
  return found ? found.realValue : value;
}
