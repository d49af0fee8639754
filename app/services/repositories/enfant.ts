import type { Entity } from '../../../domain/entities/index.ts';
import { AbstractRepository } from './abstract.ts';

/** Children's records, and the documents of their files. */
export class EnfantRepository {
  readonly base = new AbstractRepository('enfant');

  create(personne_id: string): Entity<'enfant'> {
    return this.base.create({ personne_id, id: 1 });
  }
}
