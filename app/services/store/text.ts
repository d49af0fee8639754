import type { Entity, EntityManager } from 'breeze-client';
import { readStored } from '#bridge/storage';
import { databaseOf } from '#domain/rules/clientType';
import { config } from '../../common/config.ts';
import type { DataRow } from './localStore.ts';

/** One entity as the entity client exports it; fields without a value are missing. */
interface ExportedEntity extends Readonly<Record<string, unknown>> {
  readonly entityAspect: {
    readonly entityState: 'Added' | 'Modified' | 'Deleted' | 'Unchanged';
    /** The changed fields with their values from before. */
    readonly originalValuesMap?: Readonly<Record<string, unknown>>;
  };
}

export interface Exported {
  /** By full type name. */
  readonly entityGroupMap: Readonly<Record<string, { readonly entities: readonly ExportedEntity[] }>>;
  /** Keys that the server replaces. */
  readonly tempKeys?: readonly unknown[];
}

interface Meta {
  /** Of the entity client, for the support staff. */
  readonly entityVersion: string;
  /** Of the data: a row of another version can't be read. */
  readonly appVersion: string;
  /** Key of the profile. */
  readonly module?: string | null;
  /** Colleagues share a tablet and send each other's changes; those of one client must never reach another. */
  readonly client?: string | null;
  /** A new one at each writing: the same content is never sent under two names. */
  readonly tag?: string;
  /** What was in the cache at that moment. */
  readonly isLoaded: object;
  readonly isLoadedKey: object;
}

/** The text of a row: what the row is, then the exported entities. */
export const formatStorageData = (exported: string, isLoaded: object): string => {
  const meta: Meta = {
    entityVersion: '2.2.2',
    appVersion: config.localDataVersion,
    isLoaded,
    isLoadedKey: {},
    ...currentProfile(),
    tag: crypto.randomUUID(),
  };
  return `[${JSON.stringify(meta)},${exported}]`;
};

/** The house whose staff share this device; null: not known. */
export function currentClient(): string | null {
  const id = Number(readStored('clientId'));
  return id ? `${databaseOf(readStored('module'))} ${id}` : null;
}

const currentProfile = () => ({ module: readStored('module'), client: currentClient() });

/** Entities of a type, as the device keeps them; in a change set, with the changes that wait to be sent. */
export interface StoredRow {
  readonly row: DataRow;
  /** Empty when the text can't be read. */
  readonly data: Exported;
  readonly tag: string;
  /** Why the row must not enter the cache. */
  readonly problem?: {
    readonly kind: 'profile' | 'settings' | 'text' | 'version';
    readonly activity: string;
    readonly wip: unknown;
  };
}

/** They wait for their owner: nobody else sends or deletes them. */
export const isOfOthers = ({ problem }: StoredRow): boolean =>
  problem?.kind === 'profile' || problem?.kind === 'settings';

/** Changes that wait for another user or version were moved aside: the type's name stands before a blank. */
export const typeOf = ({ id }: DataRow): string => id.split(' ')[0]!;

export function parseRow(row: DataRow): StoredRow {
  try {
    const [meta, data] = JSON.parse(row.value) as [Meta, Exported];
    const stored = { row, data, tag: meta.tag ?? '' };
    const current = { appVersion: config.localDataVersion, ...currentProfile() };
    const wip = { current, storage: meta };
    if (meta.module && current.module && meta.module !== current.module) {
      // Whoever comes next sends the changes of a colleague, but never works with her copies.
      const isOfColleague = row.type === 'save' && !!meta.client && meta.client === current.client;
      const kind = isOfColleague ? 'settings' : 'profile';
      const activity = "Des données d'un autre profil sont gardées sur cet appareil.";
      // How a colleague likes her screens is hers alone.
      if (!isOfColleague || typeOf(row) === 'user_option')
        return { ...stored, problem: { kind, activity, wip } };
    }
    if (meta.appVersion === current.appVersion) return stored;
    const activity = 'Did not load from storage because mismatched versions';
    return { ...stored, problem: { kind: 'version', activity, wip } };
  } catch (error) {
    const activity = `Exception during load from storage: ${(error as Error).message}`;
    return { row, data: { entityGroupMap: {} }, tag: '', problem: { kind: 'text', activity, wip: error } };
  }
}

/** Entities with their changes, as the device keeps them. */
export function exportOf(manager: EntityManager, entities: Entity[], includeMetadata = false): string {
  const exported = manager.exportEntities(entities, { asString: false, includeMetadata }) as Exported;
  for (const entity of entitiesOf(exported)) {
    // Fields without a value are left out; one that was emptied must say so.
    for (const name of Object.keys(entity.entityAspect.originalValuesMap ?? {})) {
      if (!(name in entity)) Object.assign(entity, { [name]: null });
    }
  }
  return JSON.stringify(exported);
}

const entitiesOf = ({ entityGroupMap }: Exported): readonly ExportedEntity[] =>
  Object.values(entityGroupMap).flatMap((group) => group.entities);

/** As one: new rows of one type may name new rows of another. */
export const merged = (stored: readonly { readonly data: Exported }[]): Exported => ({
  entityGroupMap: Object.assign({}, ...stored.map(({ data }) => data.entityGroupMap)),
  tempKeys: stored.flatMap(({ data }) => data.tempKeys ?? []),
});
