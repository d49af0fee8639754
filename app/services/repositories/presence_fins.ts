import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

/** Departures. */
export class PresenceFinsRepository {
  readonly base = new AbstractRepository('presence_fins', { order: 'fin' });

  /** Departures, with what the badge readers noted about them. */
  getAll(query?: RemoteQuery<'presence_fins'>): Promise<Entity<'presence_fins'>[]> {
    return this.base.getAll({ expands: 'presence_fins_reader_info', ...query });
  }
}
