/*
 * Reads allergies and their severities through two separate repositories, both ordered by
 * description; only the first is open to callers.
 */
import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

/** Allergies of the client's list, and how severe they can be. */
export class AllergieRepository {
  readonly base = new AbstractRepository('allergie', { order: 'description' });
  /**
   * Bound, so that it still works when passed on alone; base must be initialised above it.
   */
  readonly getAllergies = this.base.getAll.bind(this.base);
  private readonly severites = new AbstractRepository('allergie_severite', { order: 'description' });

  getSeverites(query?: RemoteQuery<'allergie_severite'>): Promise<Entity<'allergie_severite'>[]> {
    return this.severites.getAll(query);
  }
}
