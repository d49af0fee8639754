import {
  type Entity as Cached,
  type EntityManager,
  EntityQuery,
  EntityState,
  MergeStrategy,
} from 'breeze-client';
import type { Entity, StoredOf, TypeName } from '#domain/entities/index';
import type { Where } from '#domain/entities/where';
import { follow } from '#kit/entities/live';
import { toPredicate } from '#kit/entities/predicate';

interface Query<N extends TypeName> {
  readonly predicate?: Where<N>;
  /** Fields, each with an optional ` desc`. */
  readonly order?: string;
  /** Sent to the server beside the condition. */
  readonly parameters?: Readonly<Record<string, unknown>>;
}

type RunQuery = (query: EntityQuery) => Promise<unknown[]>;

/** The rows of one type in the cache of a unit of work. */
export class Repository<N extends TypeName> {
  private readonly type: N;
  private readonly manager: EntityManager;
  private readonly run: RunQuery;

  constructor(type: N, manager: EntityManager, run: RunQuery) {
    this.type = type;
    this.manager = manager;
    this.run = run;
  }

  /** Every row, from the server; what it no longer has leaves the cache. */
  all(order?: string): Promise<Entity<N>[]> {
    return this.where(undefined, order);
  }

  /** The rows that the condition names, from the server; what it no longer has leaves the cache. */
  async where(predicate: Where<N> | undefined, order?: string): Promise<Entity<N>[]> {
    const rows = await this.getWithParams({ predicate, order });
    const known = new Set<object>(rows);
    for (const row of this.whereInCache(predicate)) {
      const { entityAspect } = row as unknown as Cached;
      if (!known.has(row) && entityAspect.entityState.isUnchanged()) entityAspect.setDetached();
    }
    return rows;
  }

  /** What the server answers to these parameters; nothing leaves the cache. */
  async getWithParams({ predicate, order, parameters }: Query<N>): Promise<Entity<N>[]> {
    let query = this.query(predicate, order);
    if (parameters) query = query.withParameters(parameters);
    return (await this.run(query)) as Entity<N>[];
  }

  /** Plain rows with these fields alone. */
  async whereWithSelect<F extends keyof StoredOf<N> & string>(
    predicate: Where<N>,
    fields: readonly F[],
  ): Promise<Pick<StoredOf<N>, F>[]> {
    return (await this.run(this.query(predicate).select([...fields]))) as Pick<StoredOf<N>, F>[];
  }

  /** From the cache when it is there, else from the server. */
  async withId(id: string | number): Promise<Entity<N> | null> {
    const cached = this.hasMetadata() && this.manager.getEntityByKey(this.type, id);
    if (cached) return cached as unknown as Entity<N>;
    const [row] = await this.getWithParams({ predicate: { id } as never });
    return row ?? null;
  }

  allInCache(): Entity<N>[] {
    return this.whereInCache(undefined);
  }

  /** At once; views that read it in `live` follow the cache. */
  whereInCache(predicate: Where<N> | undefined, order?: string): Entity<N>[] {
    follow(this.type);
    if (!this.hasMetadata()) return [];
    return this.manager.executeQueryLocally(this.query(predicate, order).toType(this.type)) as Entity<N>[];
  }

  /** A new row, sent with the next save. */
  create(values: Partial<StoredOf<N>> = {}): Entity<N> {
    return this.manager.createEntity(this.type, values, EntityState.Added) as unknown as Entity<N>;
  }

  private query(predicate: Where<N> | undefined, order?: string): EntityQuery {
    const query = EntityQuery.from(this.type)
      .using(MergeStrategy.PreserveChanges)
      .where(toPredicate(predicate) as never);
    return order ? query.orderBy(order) : query;
  }

  private hasMetadata(): boolean {
    return !!this.manager.metadataStore.getAsEntityType(this.type, true);
  }
}
