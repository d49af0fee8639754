import { inject, untracked } from '@angular/core';
import {
  type Entity as Cached,
  type EntityManager,
  EntityQuery,
  EntityState,
  MergeStrategy,
} from 'breeze-client';
import type { Entity, StoredOf, TypeName } from '#domain/entities/index';
import type { Where } from '#domain/entities/where';
import { follow, followAll } from '#kit/entities/live';
import { looksFurther, toPredicate } from '#kit/entities/predicate';
import { markDeleted } from '#kit/entities/saves';
import { valueAt } from '#kit/grid/column';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { events } from '../../common/events.ts';
import { Logger } from '../../common/logger.ts';
import { Database } from '../database.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import { NetworkManager } from '../networkManager.ts';
import { sorted } from './order.ts';
import {
  type LocalQuery,
  type Projected,
  type Projection,
  type RemoteQuery,
  toEntityQuery,
} from './query.ts';

/** Several values where a type's key has several fields, in the order of the entity model. */
type Key = string | number | readonly (string | number | Date)[];

/**
 * What every repository offers for one entity type. The same is asked of the server once; afterwards the cache answers,
 * until someone forces a new load. Pending changes survive every load.
 */
export class AbstractRepository<N extends TypeName> {
  readonly entityName: N;
  readonly manager: EntityManager;
  private readonly defaultOrder?: string;
  private lastKey = -1_000_000;
  /** A reload has failed: the next answer takes its place. */
  private isOverdue = false;
  private static answers = 0;
  /** The answer in which each row came last; several repositories may ask for one type. */
  private static readonly broughtBy = new WeakMap<object, number>();
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly logError = inject(Logger).getLogFn('repository.abstract', 'error');
  private readonly networkManager = inject(NetworkManager);

  /** `manager`: the cache of another entity service than the application's own. */
  constructor(
    entityName: N,
    { order, manager }: { readonly order?: string; readonly manager?: EntityManager } = {},
  ) {
    this.entityName = entityName;
    this.manager = manager ?? inject(EntityManagerFactory).manager;
    this.defaultOrder = order;
  }

  /** When all rows are in the cache, it also answers for those of a condition. */
  getAll(query: RemoteQuery<N> = {}): Promise<Entity<N>[]> {
    const { expands, parameters, resource } = query;
    const isCovered = !parameters && !resource && this.isAnswered({ expands });
    return this.read(query, isCovered);
  }

  /**
   * The rows of one value, such as the agreements of a child: each value is asked of the server once. The field may be
   * that of a related row, as `personne.mf_id`.
   */
  getAllByFilter<F extends (keyof StoredOf<N> & string) | `${string}.${string}`>({
    filterField,
    filterValue,
    ...query
  }: Omit<RemoteQuery<N>, 'predicate'> & {
    readonly filterField: F;
    readonly filterValue: F extends keyof StoredOf<N> ? StoredOf<N>[F] : string | number;
  }): Promise<Entity<N>[]> {
    return this.read({ ...query, predicate: where<N>({ [filterField]: filterValue }) });
  }

  async getAllLocal(query: LocalQuery<N> = {}): Promise<Entity<N>[]> {
    return this.getAllLocalSync(query);
  }

  /** The cached rows, at once; views that read them in `live` follow the cache. */
  getAllLocalSync({ predicate, order }: LocalQuery<N> = {}): Entity<N>[] {
    const fields = order ?? this.defaultOrder;
    follow(this.entityName);
    if (fields?.includes('.') || looksFurther(predicate)) followAll();
    return untracked(() => sorted(this.cached(predicate), fields));
  }

  getFirstLocal(query: LocalQuery<N> = {}): Entity<N> | null {
    return this.getAllLocalSync(query)[0] ?? null;
  }

  /** Copies of some fields of the cached rows. */
  getPartialLocal({ select, ...query }: LocalQuery<N> & Projection): Projected[] {
    const paths = select.split(',').map((path) => path.trim());
    return this.getAllLocalSync(query).map((row) =>
      Object.fromEntries(paths.map((path) => [path.replaceAll('.', '_'), valueAt(row, path)])),
    );
  }

  /** The cached row of that key; none when it is marked deleted, unless `deleted`. */
  getLocalById(id: Key, deleted = false): Entity<N> | null {
    follow(this.entityName);
    const row = this.type && this.manager.getEntityByKey(this.entityName, id);
    if (!row || (row as { isPartial?: boolean }).isPartial) return null;
    return row.entityAspect.entityState.isDeleted() && !deleted ? null : typed<N>(row);
  }

  async getById(
    id: string | number,
    forceRemote = false,
    query: Pick<RemoteQuery<N>, 'parameters' | 'resource'> = {},
  ): Promise<Entity<N> | null> {
    const isOnline = this.isOnline();
    if (!isOnline || (!forceRemote && this.getLocalById(id, true))) return this.getLocalById(id);
    const key = this.type?.keyProperties[0]?.name ?? 'id';
    const [row] = await this.ask({ ...query, predicate: where<N>({ [key]: id }) });
    return row ?? null;
  }

  /**
   * Those that visits, reports and files name: a home daycare that has closed keeps its name there, and so does a
   * colleague whose account was deleted.
   */
  async getNamed(ids: readonly (string | null | undefined)[]): Promise<void> {
    const parameters = { allStatus: true };
    await Promise.all([...new Set(ids)].map((id) => id && this.getById(id, false, { parameters })));
  }

  /** Always asks the server: some fields of its rows, or the rows themselves without `select`. */
  async getFromSelect<Row = Projected>({
    select,
    ...query
  }: RemoteQuery<N> & Partial<Projection>): Promise<Row[]> {
    const rows =
      this.isOnline() || query.forceRemote ? await this.ask(query, select) : this.getAllLocalSync(query);
    this.step();
    return rows as Row[];
  }

  /** The rows whose field holds one of the values; all of them join the cache. */
  async getRemoteResourceByIds(
    field: keyof StoredOf<N> & string,
    ids: readonly (string | number)[],
  ): Promise<Entity<N>[]> {
    const groups = Array.from({ length: Math.ceil(ids.length / 50) }, (_, i) =>
      ids.slice(i * 50, i * 50 + 50),
    );
    const answers = groups.map((part) => this.ask({ predicate: where<N>({ [field]: { in: part } }) }));
    return (await Promise.all(answers)).flat();
  }

  /** A new row in the cache, sent with the next save. */
  create(values: Partial<StoredOf<N>> = {}): Entity<N> {
    return typed<N>(this.manager.createEntity(this.entityName, { ...values }, EntityState.Added));
  }

  /** A new row of a type that the server must save in the order of making: the keys made here ascend. */
  createInOrder(values: Partial<StoredOf<N>> & { readonly id?: number | null } = {}): Entity<N> {
    if (values.id) return this.create(values);
    const changes = this.manager.getChanges(this.entityName);
    // Those of the entity client run from -1 down.
    const keys = changes.map((row) => Number(row.getProperty!('id'))).filter((key) => key < -500_000);
    this.lastKey = Math.max(this.lastKey, ...keys) + 1;
    return this.create({ ...values, id: this.lastKey });
  }

  /** The row of a key that is known beforehand: the cached one, whose deletion is taken back, else a new one. */
  createOrRestore(values: Partial<StoredOf<N>>): Entity<N> {
    const known = this.getLocalById(this.keyOf(values), true);
    if (!known) return this.create(values);
    const { entityAspect } = known as unknown as Cached;
    if (entityAspect.entityState.isDeleted()) entityAspect.rejectChanges();
    return Object.assign(known, values);
  }

  /** Takes over what the server tells of a row, which is not sent back. A row with pending changes keeps them. */
  receive(values: Partial<StoredOf<N>>): Entity<N> {
    const type = this.manager.metadataStore.getAsEntityType(this.entityName);
    const known = this.getLocalById(this.keyOf(values), true) as Record<string, unknown> | null;
    const before = Object.fromEntries(
      known ? type.dataProperties.map(({ name }) => [name, known[name]]) : [],
    );
    const told = type.createEntity({ ...before, ...values });
    const row = this.manager.attachEntity(told, EntityState.Unchanged, MergeStrategy.PreserveChanges);
    // The client by itself would keep the values from before, to bring them back and to send them as what was read.
    if (isUnchanged(row)) row.entityAspect.originalValues = {};
    return typed<N>(row);
  }

  /** The server no longer has the row: it leaves the cache, and nothing is sent. */
  forget(id: Key): void {
    (this.getLocalById(id, true) as Cached | null)?.entityAspect.setDetached();
  }

  /** Marks the row deleted; the next save deletes it. */
  remove(row: Entity<N>): void {
    markDeleted(row as unknown as Cached);
  }

  /** Empties the cache of this type, pending changes included; the next read asks the server. */
  clearCached(): void {
    for (const row of this.type ? this.manager.getEntities(this.entityName) : [])
      this.manager.detachEntity(row);
    this.database.areCachedItemsLoaded(this.entityName, false);
  }

  /** Several answers together have brought all rows. */
  noteAll(): void {
    this.isAnswered({}, true);
  }

  /** None before the sign-in. */
  private get type() {
    return this.manager.metadataStore.getAsEntityType(this.entityName, true);
  }

  private keyOf(values: Partial<StoredOf<N>>): Key {
    const { keyProperties } = this.manager.metadataStore.getAsEntityType(this.entityName);
    return keyProperties.map(({ name }) => (values as Record<string, string | number>)[name]!);
  }

  private readonly isOnline = () => untracked(this.database.isOnline);

  private cached(predicate?: Where<N>): Entity<N>[] {
    if (!this.type) return [];
    const query = EntityQuery.from(this.entityName).toType(this.entityName);
    const condition = toPredicate(predicate);
    return this.manager.executeQueryLocally(condition ? query.where(condition) : query).map(typed<N>);
  }

  /** Whether the server has answered just this; what it selects by parameters can't be told from the cache. */
  private isAnswered(query: RemoteQuery<N>, value?: boolean): boolean {
    const { predicate, parameters, expands, resource } = query;
    const question = JSON.stringify({ predicate, parameters, expands, resource });
    return this.database.areCachedItemsLoaded(`${this.entityName} ${question}`, value);
  }

  private async read(query: RemoteQuery<N>, isCovered = false): Promise<Entity<N>[]> {
    if (!this.isOnline() || (!query.forceRemote && (isCovered || this.isAnswered(query)))) {
      this.step();
      return this.getAllLocalSync(query);
    }
    const isReload = query.forceRemote || this.isOverdue;
    // What is saved while the answer is on its way may be missing in it.
    const covered = where<N>({ and: [query.predicate ?? {}, query.covers ?? {}] });
    const known = isReload ? this.cached(covered) : [];
    const before = withLists(known, query.expands).filter(isUnchanged);
    const { answers, broughtBy } = AbstractRepository;
    try {
      const rows = await this.ask(query);
      // Its rows stay, and so do those that another load has brought meanwhile.
      this.drop(before.filter((row) => (broughtBy.get(row) ?? 0) <= answers));
      this.isAnswered(query, true);
      this.isOverdue = false;
      this.step();
      return rows;
    } catch (error) {
      this.isOverdue = isReload;
      this.database.areCachedItemsLoaded(this.entityName, false);
      throw error;
    }
  }

  /**
   * Cached rows that the server no longer has leave, but for those with pending changes. Its answer stands for all that
   * the condition covers: what it selects by its own parameters can't be told here. Other questions may have brought
   * the rows that leave, and are asked again.
   */
  private drop(rows: readonly Cached[]): void {
    for (const row of rows.filter(isUnchanged)) {
      row.entityAspect.setDetached();
      this.database.areCachedItemsLoaded(row.entityType.shortName, false);
    }
  }

  private async ask(query: RemoteQuery<N>, select?: string): Promise<Entity<N>[]> {
    const entityQuery = toEntityQuery(this.entityName, query, select);
    try {
      const { results, retrievedEntities } = await this.networkManager.executeQuery(
        entityQuery,
        this.manager,
        query,
      );
      AbstractRepository.answers++;
      for (const row of retrievedEntities ?? []) {
        AbstractRepository.broughtBy.set(row, AbstractRepository.answers);
      }
      return results as Entity<N>[];
    } catch (error) {
      const { message } = error as Error;
      const table = query.resource ?? this.entityName;
      const text = `${config.appErrorPrefix}Error retrieving data. ${message}\n-Table: ${table}`;
      this.logError(text, error);
      throw new Error(text, { cause: error });
    }
  }

  private step(): void {
    this.common.broadcast(events.progressStep, { step: 1 });
  }
}

const typed = <N extends TypeName>(row: unknown) => row as Entity<N>;

/** Rows with those of their lists that `expands` names: they come and go together. What a row only points to stays. */
function withLists(rows: readonly unknown[], expands = ''): Cached[] {
  const all = new Set(rows as Cached[]);
  for (const path of expands.split(',')) {
    let owners = rows as Cached[];
    for (const name of path.trim().split('.')) {
      const relation = owners[0]?.entityType.getNavigationProperty(name);
      if (!relation || relation.foreignKeyNames.length) break;
      owners = owners.flatMap((owner) => (owner.getProperty!(name) ?? []) as Cached | Cached[]);
      for (const row of owners) all.add(row);
    }
  }
  return [...all];
}
const isUnchanged = (row: unknown) => (row as Cached).entityAspect.entityState.isUnchanged();
/** A condition on a field whose name is only known here. */
const where = <N extends TypeName>(condition: object) => condition as Where<N>;
