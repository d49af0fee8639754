import type { Entity } from '../../../domain/entities/index.ts';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

/** Groups and home daycares. */
export class MilieuFamilialRepository {
  readonly base = new AbstractRepository('milieu_familial', { order: 'nom' });

  /** Without a condition, the active ones. */
  getAll(query: RemoteQuery<'milieu_familial'> = {}): Promise<Entity<'milieu_familial'>[]> {
    return this.base.getAll({ predicate: { statut: 208 }, ...query });
  }
}
