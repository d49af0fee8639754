import type { Entity } from '../../../domain/entities/index.ts';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

/** When employees are available, and where they work. */
export class DispoRepository {
  readonly base = new AbstractRepository('dispo');
  private readonly installations = new AbstractRepository('educatrice_installation');

  getAllEducatriceInstallation(
    query?: RemoteQuery<'educatrice_installation'>,
  ): Promise<Entity<'educatrice_installation'>[]> {
    return this.installations.getAll(query);
  }
}
