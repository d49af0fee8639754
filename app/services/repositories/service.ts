import type { Entity } from '../../../domain/entities/index.ts';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

/** Services and periods of the day. */
export class ServiceRepository {
  readonly base = new AbstractRepository('service', { order: 'description' });

  /** `all`: also those that are no longer offered. */
  getAll({ all = false, ...query }: RemoteQuery<'service'> & { readonly all?: boolean } = {}): Promise<
    Entity<'service'>[]
  > {
    return this.base.getAll({ ...query, parameters: { ...query.parameters, all } });
  }
}
