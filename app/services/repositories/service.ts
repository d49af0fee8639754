import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

/** Services and periods of the day. */
export class ServiceRepository {
  readonly base = new AbstractRepository('service', { order: 'description' });

  /** `all`: also those that are no longer offered. The cache has them all from the start, and leaves none out. */
  getAll({ all = false, ...query }: RemoteQuery<'service'> & { readonly all?: boolean } = {}): Promise<
    Entity<'service'>[]
  > {
    return this.base.getAll({
      ...query,
      parameters: { ...query.parameters, all: all || !query.forceRemote },
    });
  }
}
