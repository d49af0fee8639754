import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { LocalQuery, RemoteQuery } from './query.ts';

type Tenue = Entity<'educatrice_fonction'>;

/** Functions, and the employees who hold them. */
export class FonctionRepository {
  readonly base = new AbstractRepository('fonction', { order: 'description' });
  private readonly tenues = new AbstractRepository('educatrice_fonction');

  getAllEducatriceFonction(query?: RemoteQuery<'educatrice_fonction'>): Promise<Tenue[]> {
    return this.tenues.getAll(query);
  }

  getAllEducatriceFonctionLocalSync(query?: LocalQuery<'educatrice_fonction'>): Tenue[] {
    return this.tenues.getAllLocalSync(query);
  }
}
