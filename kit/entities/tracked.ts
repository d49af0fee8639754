import { type WritableSignal, signal, untracked } from '@angular/core';
import { getActiveConsumer } from '@angular/core/primitives/signals';
import {
  type Entity,
  EntityAction,
  EntityKey,
  type EntityManager,
  type EntityType,
  config,
} from 'breeze-client';
import { ModelLibraryBackingStoreAdapter } from 'breeze-client/adapter-model-library-backing-store';
import { touch, touchAll } from './live.ts';

/** The revision of one entity, made when a view first reads it. */
const rev = Symbol('revision');
type Tracked = Entity & { [rev]?: WritableSignal<number> };

/** Entities whose fields are tracked: a view that shows `enfant.nom` follows that child. */
export class TrackedModelLibrary extends ModelLibraryBackingStoreAdapter {
  override initializeEntityPrototype(proto: object): void {
    super.initializeEntityPrototype(proto);
    const { entityType } = proto as { entityType?: EntityType };
    for (const { name } of entityType?.getProperties() ?? []) trackProperty(proto, name);
  }

  static override register(): TrackedModelLibrary {
    config.registerAdapter('modelLibrary', TrackedModelLibrary as never);
    return config.initializeAdapterInstance('modelLibrary', 'backingStore', true) as TrackedModelLibrary;
  }
}

const tracked = new WeakSet<object>();

function trackProperty(proto: object, name: string): void {
  const property = Object.getOwnPropertyDescriptor(proto, name);
  const read = property?.get;
  if (!read || !property.set || tracked.has(read)) return;
  const get = function (this: Tracked): unknown {
    trackEntity(this);
    return read.call(this);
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
      key == null ? null : (manager.getEntityByKey(new EntityKey(list.parentType, [key])) as Tracked | null);
    const owner = ownerOf(entity.getProperty!(name));
    const rows = owner?.getProperty!(list.name) as Entity[] | undefined;
    if (isGone && rows?.includes(entity)) rows.splice(rows.indexOf(entity), 1);
    mark(owner);
    if (change?.propertyName === name) mark(ownerOf(change.oldValue));
  }
}
