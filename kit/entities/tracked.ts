import { type WritableSignal, signal, untracked } from '@angular/core';
import { getActiveConsumer } from '@angular/core/primitives/signals';
import {
  type DataType,
  type Entity,
  EntityAction,
  EntityKey,
  type EntityManager,
  type EntityType,
  type NavigationProperty,
  config,
  makeRelationArray,
} from 'breeze-client';
import { ModelLibraryBackingStoreAdapter } from 'breeze-client/adapter-model-library-backing-store';
import { touch, touchAll } from './live.ts';

/** The revision of one entity, made when a view first reads it. */
const rev = Symbol('revision');
type Fields = Record<string, unknown>;
type Tracked = Entity & { [rev]?: WritableSignal<number>; _backingStore?: Fields };

/**
 * Entities whose fields are tracked: a view that shows `enfant.nom` follows that child. They come by the thousand: a new
 * one gets all its fields at once, and its lists when somebody first reads them.
 */
export class TrackedModelLibrary extends ModelLibraryBackingStoreAdapter {
  private readonly emptyRows = new WeakMap<EntityType, Fields>();

  override initializeEntityPrototype(proto: object): void {
    super.initializeEntityPrototype(proto);
    const { entityType } = proto as { entityType?: EntityType };
    for (const { name } of entityType?.dataProperties ?? []) trackProperty(proto, name);
    for (const relation of entityType?.navigationProperties ?? []) {
      trackProperty(proto, relation.name, relation.isScalar ? undefined : relation);
    }
    if (entityType) fillAtOnce(proto as Entity, entityType);
  }

  override startTracking(entity: Tracked, proto: object): void {
    const isNew = Object.keys(entity).every((name) => name === 'entityAspect');
    if (isNew && entity.entityAspect) entity._backingStore = { ...this.emptyRow(entity.entityType) };
    else super.startTracking(entity, proto);
  }

  private emptyRow(type: EntityType): Fields {
    let row = this.emptyRows.get(type);
    if (!row) {
      const fields = type.dataProperties.map(({ name, defaultValue }) => [name, defaultValue as unknown]);
      const relations = type.navigationProperties.filter(({ isScalar }) => isScalar);
      row = Object.fromEntries([...fields, ...relations.map(({ name }) => [name, null])]) as Fields;
      this.emptyRows.set(type, row);
    }
    return row;
  }

  static override register(): TrackedModelLibrary {
    config.registerAdapter('modelLibrary', TrackedModelLibrary as never);
    return config.initializeAdapterInstance('modelLibrary', 'backingStore', true) as TrackedModelLibrary;
  }
}

/** Nobody follows a row yet that no manager has: its values need no look at its relations. */
function fillAtOnce(proto: Entity, { dataProperties }: EntityType): void {
  const fields = new Map(dataProperties.map((field) => [field.name, field]));
  const set = proto.setProperty!;
  proto.setProperty = function (this: Tracked, name: string, value: unknown) {
    const field = fields.get(name);
    if (!field || !this._backingStore || this.entityAspect.entityManager) return set.call(this, name, value);
    const { parse } = field.dataType as DataType;
    this._backingStore[name] = parse ? parse(value, typeof value) : value;
    // The row knows its key by heart.
    if (field.isPartOfKey) this.entityAspect.getKey(true);
  };
}

const tracked = new WeakSet<object>();

function trackProperty(proto: object, name: string, list?: NavigationProperty): void {
  const property = Object.getOwnPropertyDescriptor(proto, name);
  const read = property?.get;
  if (!read || !property.set || tracked.has(read)) return;
  const get = function (this: Tracked): unknown {
    trackEntity(this);
    const value: unknown = read.call(this);
    return list && !value ? (this._backingStore![name] = makeRelationArray([], this, list)) : value;
  };
  tracked.add(get);
  Object.defineProperty(proto, name, { ...property, get });
}

/** Makes the running computation follow the entity. */
export function trackEntity(entity: Tracked): void {
  if (getActiveConsumer()) (entity[rev] ?? define(entity))();
}

function define(entity: Tracked): WritableSignal<number> {
  const revision = signal(0);
  Object.defineProperty(entity, rev, { value: revision });
  return revision;
}

/** Refreshes what shows the entity. */
export const mark = (entity: Tracked | null | undefined): void => {
  const revision = entity?.[rev];
  if (revision) untracked(() => revision.update((count) => count + 1));
};

/** Tells the views of every change in the manager's cache. */
export function watch(manager: EntityManager): void {
  manager.entityChanged.subscribe(({ entity, entityAction, args }) => {
    if (!entity) return touchAll();
    untracked(() => {
      mark(entity);
      touch(entity.entityType.shortName);
      const change = entityAction === EntityAction.PropertyChange ? args : undefined;
      markRelated(manager, entity, change);
      updateLists(manager, entity, change);
    });
  });
  manager.validationErrorsChanged.subscribe(({ entity }: { entity: Entity }) => mark(entity));
}

interface Change {
  readonly propertyName: string | null;
  readonly oldValue?: unknown;
}

/** The rows that the foreign keys name show this one in their lists; so did the one that a changed key named before. */
function markRelated(manager: EntityManager, entity: Entity, change?: Change): void {
  for (const relation of entity.entityType.navigationProperties) {
    const [key] = relation.foreignKeyNames ?? [];
    if (!key) continue;
    mark(entity.getProperty!(relation.name) as Tracked | null);
    if (change?.propertyName === key && change.oldValue != null) {
      mark(manager.getEntityByKey(new EntityKey(relation.entityType, [change.oldValue])));
    }
  }
}

/**
 * Some rows are in the list of another without naming it by a relation, as the rules of an hour bank are. The client by
 * itself leaves them there when they are gone.
 */
function updateLists(manager: EntityManager, entity: Entity, change?: Change): void {
  const { entityState } = entity.entityAspect;
  const isGone = entityState.isDeleted() || entityState.isDetached();
  for (const { name, inverseNavigationProperty: list } of entity.entityType.foreignKeyProperties) {
    if (!list || list.isScalar) continue;
    const ownerOf = (key: unknown) =>
      key == null ? null : manager.getEntityByKey(new EntityKey(list.parentType, [key]));
    const owner = ownerOf(entity.getProperty!(name));
    const rows = owner?.getProperty!(list.name) as Entity[] | undefined;
    if (isGone && rows?.includes(entity)) rows.splice(rows.indexOf(entity), 1);
    mark(owner);
    if (change?.propertyName === name) mark(ownerOf(change.oldValue));
  }
}
