import type { Entity } from '../../../domain/entities/index.ts';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

/** Badges, and who wears them. */
export class PuceRepository {
  readonly base = new AbstractRepository('puce', { order: 'code' });
  private readonly links = new AbstractRepository('educatrice_puce');

  getAllEducatricePuce(query?: RemoteQuery<'educatrice_puce'>): Promise<Entity<'educatrice_puce'>[]> {
    return this.links.getAll(query);
  }
}
