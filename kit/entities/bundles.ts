import {
  type DataProperty,
  DataType,
  type Entity,
  type EntityManager,
  type EntityType,
  type KeyMapping,
  MetadataStore,
  type SaveContext,
  SaveOptions,
  config,
} from 'breeze-client';
import type { DataServiceWebApiAdapter } from 'breeze-client/adapter-data-service-webapi';
import { real } from './saves.ts';

/** An entity in a save bundle. */
export interface BundleRow {
  readonly [field: string]: unknown;
  readonly entityAspect: {
    readonly entityTypeName: string;
    readonly entityState: string;
    /** The changed fields with their values from before. */
    readonly originalValuesMap?: Readonly<Record<string, unknown>>;
  };
}

/** What the server answers to a bundle. */
export interface BundleAnswer {
  readonly Entities: readonly Readonly<Record<string, unknown>>[];
  readonly KeyMappings: readonly {
    readonly EntityTypeName: string;
    readonly TempValue: unknown;
    readonly RealValue: unknown;
  }[];
  /** The server knows the bundle: its first answer tells how the rows were then. */
  readonly IsRepeated?: boolean;
}

/** The entities as a save would send them now; new ones that were deleted before they had a key, as deletions. */
export function bundleOf(manager: EntityManager, all: readonly Entity[]): BundleRow[] {
  const adapter = config.getAdapterInstance('dataService') as DataServiceWebApiAdapter;
  const context = { entityManager: manager, adapter } as unknown as SaveContext;
  const entities = all.filter((entity) => {
    const { entityState } = entity.entityAspect;
    const isNew = isTemporary(entity.getProperty!(entity.entityType.keyProperties[0]!.name));
    return entityState.isDetached() ? isNew : !entityState.isUnchanged();
  });
  const bundle: unknown = adapter._prepareSaveBundle(context, { entities, saveOptions: new SaveOptions() });
  // Times become texts, as on their way.
  const { entities: rows } = JSON.parse(JSON.stringify(bundle)) as { entities: BundleRow[] };
  return rows.map((row) =>
    row.entityAspect.entityState === 'Detached'
      ? { ...row, entityAspect: { ...row.entityAspect, entityState: 'Deleted' } }
      : row,
  );
}

/** Rows of the server, by the name of their type. */
export type StoredRows = Readonly<Record<string, readonly object[]>>;

/** The answer that a bundle has had already, when the server has all its new rows. */
export function earlierAnswer(
  rows: readonly BundleRow[],
  stored: StoredRows,
  store: MetadataStore,
): BundleAnswer | undefined {
  const added = rows.filter(({ entityAspect }) => entityAspect.entityState === 'Added');
  const KeyMappings = added.flatMap((row) => {
    const type = typeOf(row, store);
    const sent = type.dataProperties.filter(
      ({ name, isPartOfKey }) => !isPartOfKey && (row[name] ?? null) !== null && !isTemporary(row[name]),
    );
    const found = (stored[type.name] as BundleRow[] | undefined)?.find((other) =>
      sent.every(({ name, dataType }) =>
        dataType === DataType.DateTime
          ? seconds(other[name]) === seconds(row[name])
          : other[name] === row[name],
      ),
    );
    if (!found) return [];
    return { EntityTypeName: type.name, TempValue: keyOf(row, type), RealValue: keyOf(found, type) };
  });
  return added.length && KeyMappings.length === added.length ? { Entities: [], KeyMappings } : undefined;
}

/** The server keeps no smaller ones. */
const seconds = (time: unknown): number => Math.floor(new Date(time as string | Date).getTime() / 1000);

/**
 * The rows of a later bundle after an earlier one has arrived: they take over the keys that the server gave, and a new
 * row that has been stored by now only brings what was changed since.
 */
export function afterArrival(
  later: readonly BundleRow[],
  arrived: readonly BundleRow[],
  answer: BundleAnswer,
  store: MetadataStore,
): BundleRow[] {
  const keyMappings = answer.KeyMappings.map(({ EntityTypeName, TempValue, RealValue }): KeyMapping => ({
    entityTypeName: MetadataStore.normalizeTypeName(EntityTypeName),
    tempValue: TempValue,
    realValue: RealValue,
  }));
  return later.flatMap((row) => {
    const type = typeOf(row, store);
    const next: Record<string, unknown> & BundleRow = { ...row };
    for (const property of type.dataProperties)
      next[property.name] = real(property, row[property.name], { keyMappings });
    const own = keyMappings.find(
      ({ entityTypeName, tempValue }) => entityTypeName === type.name && tempValue === keyOf(row, type),
    );
    if (own) next[type.keyProperties[0]!.name] = own.realValue;
    const before = arrived.find((other) => isSameRow(other, row, store));
    if (!before) return next;
    if (row.entityAspect.entityState !== 'Added') return { ...next, entityAspect: following(row, before) };
    const changed = type.dataProperties
      .filter(({ name, isPartOfKey }) => !isPartOfKey && row[name] !== before[name])
      .map(({ name }) => [name, before[name]]);
    const originalValuesMap = Object.fromEntries(changed) as Record<string, unknown>;
    const entityAspect = { ...row.entityAspect, entityState: 'Modified', originalValuesMap };
    return changed.length ? { ...next, entityAspect } : [];
  });
}

/** What an earlier bundle has saved is what this one replaces, and nobody else's words. */
function following(row: BundleRow, before: BundleRow): BundleRow['entityAspect'] {
  const saved =
    before.entityAspect.entityState === 'Added' ? before : (before.entityAspect.originalValuesMap ?? {});
  const originals = Object.entries(row.entityAspect.originalValuesMap ?? {});
  const originalValuesMap = Object.fromEntries(
    originals.map(([field, value]) => [field, field in saved ? before[field] : value]),
  );
  return { ...row.entityAspect, originalValuesMap };
}

/** The rows of a later bundle after an earlier one was refused: its new rows are neither made nor named by another. */
export function afterRefusal(
  later: readonly BundleRow[],
  refused: readonly BundleRow[],
  store: MetadataStore,
): BundleRow[] {
  const missing = refused
    .filter(({ entityAspect }) => entityAspect.entityState === 'Added')
    .map((row) => ({ type: typeOf(row, store), key: keyOf(row, typeOf(row, store)) }));
  const isMissing = (type: EntityType | undefined, key: unknown) =>
    missing.some((other) => other.type === type && other.key === key);
  return later.filter((row) => {
    const type = typeOf(row, store);
    const names = ({ name, relatedNavigationProperty }: DataProperty) =>
      isMissing(relatedNavigationProperty?.entityType, row[name]);
    return !isMissing(type, keyOf(row, type)) && !type.dataProperties.some(names);
  });
}

/** Without new rows that were deleted again before the server knew them. */
export const withoutUnknown = (rows: readonly BundleRow[], store: MetadataStore): BundleRow[] =>
  rows.filter(
    (row) => !(row.entityAspect.entityState === 'Deleted' && isTemporary(keyOf(row, typeOf(row, store)))),
  );

/** Of a new row, until the server gives it a key. */
const isTemporary = (key: unknown): boolean => typeof key === 'number' && key < 0;

const typeOf = ({ entityAspect }: BundleRow, store: MetadataStore): EntityType =>
  store.getAsEntityType(entityAspect.entityTypeName);

const keyOf = (row: BundleRow, { keyProperties }: EntityType): unknown => row[keyProperties[0]!.name];

const isSameRow = (a: BundleRow, b: BundleRow, store: MetadataStore): boolean =>
  a.entityAspect.entityTypeName === b.entityAspect.entityTypeName &&
  typeOf(a, store).keyProperties.every(({ name }) => a[name] === b[name]);
