import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Lien = Entity<'educatrice_puce'>;

/** Badges, and who wears them. */
export class PuceRepository {
  readonly base = new AbstractRepository('puce', { order: 'code' });
  private readonly links = new AbstractRepository('educatrice_puce');

  getAllEducatricePuce(query?: RemoteQuery<'educatrice_puce'>): Promise<Lien[]> {
    return this.links.getAll(query);
  }

  getAllPersonnePuce(personneId: string, forceRemote = false): Promise<Lien[]> {
    return this.links.getAllByFilter({
      filterField: 'personne_id',
      filterValue: personneId,
      forceRemote,
    });
  }

  /** Gives a person a badge; the next save sends it. */
  createEducatricePuce(personne_id: string, puce_id: number): Lien {
    return this.links.create({ personne_id, puce_id });
  }
}
