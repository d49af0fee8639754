import { EntityQuery, MergeStrategy } from 'breeze-client';
import type { TypeName } from '#domain/entities/index';
import type { Where } from '#domain/entities/where';
import { toPredicate } from '#kit/entities/predicate';
import type { QueryOptions } from '../networkManager.ts';

export interface LocalQuery<N extends TypeName> {
  readonly predicate?: Where<N>;
  /**
   * Fields, each with an optional ` desc`: `personne.nom, date desc`; none: as they come, which is quicker. The server's
   * answers keep its own order.
   */
  readonly order?: string;
}

export interface RemoteQuery<N extends TypeName> extends LocalQuery<N>, QueryOptions {
  /** Asks the server even when the rows are in the cache. Without a connection the cache answers all the same. */
  readonly forceRemote?: boolean;
  /** Sent to the server beside the condition. */
  readonly parameters?: Readonly<Record<string, unknown>>;
  /**
   * Of which rows the server tells all when `parameters` select them: of these, the cache loses what a reload does not
   * bring. Without it, of all that the condition names.
   */
  readonly covers?: Where<N>;
  /** Relations to load with the rows, separated by commas. */
  readonly expands?: string;
  /** Another name under which the server has rows of this type. */
  readonly resource?: string;
}

export interface Projection {
  /** Fields separated by commas; `personne.nom` gives `personne_nom`. */
  readonly select: string;
}
export type Projected = Record<string, unknown>;

/** The query as the entity client sends it. Rows with pending changes keep them. */
export function toEntityQuery<N extends TypeName>(
  type: N,
  { predicate, parameters, expands, resource = type }: RemoteQuery<N>,
  select?: string,
): EntityQuery {
  let query = EntityQuery.from(resource).using(MergeStrategy.PreserveChanges);
  const condition = toPredicate(predicate);
  if (condition) query = query.where(condition);
  if (parameters) query = query.withParameters(parameters);
  if (expands) query = query.expand(expands);
  return select ? query.select(select) : query.toType(type);
}
