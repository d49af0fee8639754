import { type Signal, computed, signal, untracked } from '@angular/core';
import {
  type Entity,
  EntityAction,
  type EntityChangedEventArgs,
  type EntityManager,
  type EntityState,
} from 'breeze-client';
import type { SaveOptions } from './networkManager.ts';
import type { Saving } from './saving.ts';
import { exportOf } from './store/text.ts';

/** What one screen or dialog changes in the entity cache, from its opening on: these rows and no others. */
export interface Edition {
  readonly changes: Signal<readonly object[]>;
  /**
   * Saves these changes alone. False: something is not valid or was refused, a dialog names the field, and everything
   * stays on the screen. Of a file with many parts, those that somebody else has deleted may be left out and named.
   */
  save(options?: Pick<SaveOptions, 'withoutDeleted'>): Promise<boolean>;
  /** Saves them, or takes them back: what was refused must not leave with the next save. */
  saveOrGiveUp(): Promise<boolean>;
  /** Takes these changes back: what was pending before the opening is so again. */
  cancel(silent?: boolean): void;
  /** The changes as a text that outlives the page; nothing without any. */
  text(): string | undefined;
  /** Makes the changes of such a text again, in the cache of a later session. */
  takeOver(text: string): void;
}

interface Before {
  readonly state: EntityState;
  readonly values: readonly (readonly [name: string, value: unknown])[];
}

const isPending = ({ entityAspect: { entityState } }: Entity) =>
  !entityState.isUnchanged() && !entityState.isDetached();
/** Loads and saves bring rows too. */
const isChange = (action: EntityAction): boolean =>
  [
    EntityAction.PropertyChange,
    EntityAction.EntityStateChange,
    EntityAction.Attach,
    EntityAction.AttachOnImport,
  ].includes(action);

export class OpenEdition implements Edition {
  private readonly saving: Saving;
  /** Rows that others had changed before; what is changed further here goes back to that. */
  private readonly before: Map<Entity, Before>;
  private readonly touched = new Set<Entity>();
  private readonly revision = signal(0);
  private readonly subscription: number;
  /** On their way to the server by this edition itself, save by save. */
  private readonly sent = new Set<readonly Entity[]>();
  readonly changes = computed(() => {
    this.revision();
    const isOurs = (row: Entity) =>
      !this.saving.isLeaving(row) || [...this.sent].some((rows) => rows.includes(row));
    return [...this.touched].filter((row) => isPending(row) && isOurs(row));
  });

  constructor(saving: Saving) {
    this.saving = saving;
    const { manager } = saving;
    this.before = new Map(manager.getChanges().map((row) => [row, stateOf(row)]));
    this.subscription = manager.entityChanged.subscribe((change) => this.note(change));
  }

  async save(options?: Pick<SaveOptions, 'withoutDeleted'>): Promise<boolean> {
    const only = this.changes();
    this.sent.add(only);
    try {
      return await this.saving.save({ ...options, only });
    } finally {
      this.sent.delete(only);
      this.revision.update((count) => count + 1);
    }
  }

  async saveOrGiveUp(): Promise<boolean> {
    let isSaved = false;
    try {
      isSaved = await this.save();
    } finally {
      if (!isSaved) this.cancel(true);
    }
    return isSaved;
  }

  cancel(silent = false): void {
    this.saving.takeBack(this.changes(), silent);
    for (const row of this.touched) {
      const before = this.before.get(row);
      if (before && !this.saving.isLeaving(row)) restore(row, before, this.saving.manager);
    }
    this.touched.clear();
    this.revision.update((count) => count + 1);
  }

  text(): string | undefined {
    const changes = untracked(this.changes);
    return changes.length ? exportOf(this.saving.manager, changes) : undefined;
  }

  takeOver(text: string): void {
    const { manager } = this.saving;
    const earlier = manager.createEmptyCopy();
    earlier.importEntities(text);
    // The screen of a new file has made rows already: each takes the place of one of those before.
    const blank = untracked(this.changes).filter(({ entityAspect }) => entityAspect.entityState.isAdded());
    const now = new Map(earlier.getChanges().map((row) => [row, ownOf(row, manager, blank)]));
    for (const [row, own] of now) {
      if (row.entityAspect.entityState.isDeleted()) own.entityAspect.setDeleted();
      else repeat(row, own, now);
    }
    // She had removed them.
    for (const { entityAspect } of blank) entityAspect.setDeleted();
  }

  end(): void {
    this.saving.manager.entityChanged.unsubscribe(this.subscription);
  }

  private note({ entity, entityAction }: EntityChangedEventArgs): void {
    if (!entity) return;
    if (entityAction === EntityAction.MergeOnSave) this.before.delete(entity);
    // A new row that is deleted leaves the cache at once.
    const isDropped = entityAction === EntityAction.Detach && this.before.has(entity);
    if (isDropped || (isChange(entityAction) && isPending(entity))) this.touched.add(entity);
    if (this.touched.has(entity)) this.revision.update((count) => count + 1);
  }
}

/** The row that goes on with one of an earlier session: the same one, the next blank one, or a new one. */
function ownOf(row: Entity, manager: EntityManager, blank: Entity[]): Entity {
  const { entityAspect, entityType } = row;
  const key = entityAspect.getKey();
  const known = entityAspect.hasTempKey ? null : manager.getEntityByKey(key);
  if (!entityAspect.entityState.isAdded()) {
    if (!known) manager.importEntities(exportOf(row.entityAspect.entityManager!, [row]));
    return known ?? manager.getEntityByKey(key)!;
  }
  const place = blank.findIndex((other) => (known ? other === known : other.entityType === entityType));
  const [taken] = place < 0 ? [] : blank.splice(place, 1);
  if (known ?? taken) return known ?? taken!;
  const own = entityType.keyProperties.map(({ name }, i) => [name, key.values[i] as unknown]);
  return manager.createEntity(entityType, entityAspect.hasTempKey ? {} : Object.fromEntries(own));
}

/** Somebody else may have written there since: the save tells which value it was to replace. */
function repeat(row: Entity, own: Entity, now: ReadonlyMap<Entity, Entity>): void {
  const { entityAspect, entityType } = row;
  const before = entityAspect.originalValues as Record<string, unknown>;
  const properties = entityType.dataProperties.filter(({ isPartOfKey, name }) =>
    entityAspect.entityState.isAdded() ? !isPartOfKey : name in before,
  );
  const { originalValues } = own.entityAspect as { originalValues: Record<string, unknown> };
  for (const { name, relatedNavigationProperty, inverseNavigationProperty } of properties) {
    const value = row.getProperty!(name) as unknown;
    // New rows have other keys than in the earlier session.
    const type = relatedNavigationProperty?.entityType ?? inverseNavigationProperty?.parentType;
    const named = type && entityAspect.entityManager!.getEntityByKey(type.name, value as never);
    const key = named && now.get(named)?.entityAspect.getKey().values[0];
    own.setProperty!(name, key ?? value);
    if (name in originalValues && name in before) originalValues[name] = before[name];
  }
}

const stateOf = (row: Entity): Before => ({
  state: row.entityAspect.entityState,
  values: row.entityType.dataProperties.map(({ name }) => [name, row.getProperty!(name)]),
});

function restore(row: Entity, { state, values }: Before, manager: EntityManager): void {
  if (state.isAdded() && row.entityAspect.entityState.isDetached()) manager.attachEntity(row, state);
  for (const [name, value] of values) if (row.getProperty!(name) !== value) row.setProperty!(name, value);
  if (state.isDeleted()) row.entityAspect.setDeleted();
}
