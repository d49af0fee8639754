import { inject } from '@angular/core';
import { EntityQuery, EntityState, type EntityManager, MergeStrategy, type QueryResult } from 'breeze-client';
import type { Entity, StoredOf, TypeName } from '../../../domain/entities/index.ts';
import type { Where } from '../../../domain/entities/where.ts';
import { follow } from '../../../kit/entities/live.ts';
import { toPredicate } from '../../../kit/entities/predicate.ts';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { events } from '../../common/events.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import { NetworkManager } from '../networkManager.ts';
import { sorted } from './order.ts';

export interface LocalQuery<N extends TypeName> {
  readonly predicate?: Where<N>;
  /** Fields, each with an optional ` desc`: `personne.nom, date desc`. */
  readonly order?: string;
}

export interface RemoteQuery<N extends TypeName> extends LocalQuery<N> {
  /** Asks the server even when the rows are loaded. */
  readonly forceRemote?: boolean;
  /** Sent to the server beside the condition. */
  readonly parameters?: Readonly<Record<string, unknown>>;
  /** Relations to load with the rows, separated by commas. */
  readonly expands?: string;
}

/** What every repository offers for one entity type: reads from the cache or the server, new rows, removal. */
export class AbstractRepository<N extends TypeName> {
  readonly entityName: N;
  readonly manager: EntityManager = inject(EntityManagerFactory).manager;
  private readonly order?: string;
  private readonly common = inject(Common);
  private readonly networkManager = inject(NetworkManager);
  private loaded = false;

  constructor(entityName: N, defaults: { readonly order?: string } = {}) {
    this.entityName = entityName;
    this.order = defaults.order;
  }

  /** The rows that the condition names: from the server the first time, from the cache afterwards. */
  async getAll(query: RemoteQuery<N> = {}): Promise<Entity<N>[]> {
    if (this.loaded && !query.forceRemote) {
      this.step();
      return this.getAllLocalSync(query);
    }
    const rows = await this.fetch(query);
    this.loaded = true;
    this.step();
    return rows;
  }

  async getAllLocal(query: LocalQuery<N> = {}): Promise<Entity<N>[]> {
    return this.getAllLocalSync(query);
  }

  /** The cached rows, at once; views that read them in `live` follow the cache. */
  getAllLocalSync({ predicate, order = this.order }: LocalQuery<N> = {}): Entity<N>[] {
    follow(this.entityName);
    if (!this.manager.metadataStore.getAsEntityType(this.entityName, true)) return [];
    const query = EntityQuery.from(this.entityName)
      .toType(this.entityName)
      .where(toPredicate(predicate) as never);
    return sorted(this.manager.executeQueryLocally(query) as Entity<N>[], order);
  }

  /** The cached row of that key; none when it is marked deleted, unless `deleted`. */
  getLocalById(id: string | number, deleted = false): Entity<N> | null {
    follow(this.entityName);
    if (!this.manager.metadataStore.getAsEntityType(this.entityName, true)) return null;
    const found = this.manager.getEntityByKey(this.entityName, id);
    const row = found as unknown as Entity<N> | null;
    if (!row || row.isPartial) return null;
    return found!.entityAspect.entityState.isDeleted() && !deleted ? null : row;
  }

  async getById(id: string | number, forceRemote = false): Promise<Entity<N> | null> {
    const cached = this.getLocalById(id, true);
    if (cached && !forceRemote) return this.getLocalById(id);
    const [row] = await this.fetch({ predicate: { id: String(id) } as never });
    return row ?? null;
  }

  /** A new row in the cache, sent with the next save. */
  create(values: Partial<StoredOf<N>> = {}): Entity<N> {
    return this.manager.createEntity(this.entityName, values, EntityState.Added) as unknown as Entity<N>;
  }

  /** Marks the row deleted; the next save deletes it. */
  remove(row: Entity<N>): void {
    (row as unknown as { entityAspect: { setDeleted(): void } }).entityAspect.setDeleted();
  }

  private async fetch({ predicate, parameters, expands }: RemoteQuery<N>): Promise<Entity<N>[]> {
    let query = EntityQuery.from(this.entityName)
      .using(MergeStrategy.OverwriteChanges)
      .where(toPredicate(predicate) as never);
    if (parameters) query = query.withParameters(parameters);
    if (expands) query = query.expand(expands);
    let result: QueryResult;
    try {
      result = await this.networkManager.executeQuery(query, this.manager);
    } catch (error) {
      throw new Error(
        `${config.appErrorPrefix}Error retrieving data. ${(error as Error).message}\n-Table: ${this.entityName}`,
        { cause: error },
      );
    }
    return result.results as Entity<N>[];
  }

  private step(): void {
    this.common.broadcast(events.progressStep, { step: 1 });
  }
}
