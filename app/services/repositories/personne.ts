import type { Entity } from '../../../domain/entities/index.ts';
import type { Where } from '../../../domain/entities/where.ts';
import { AbstractRepository } from './abstract.ts';

type Personnes = Where<'personne'>;

/** Persons: children, parents, employees, providers and users. */
export class PersonneRepository {
  readonly base = new AbstractRepository('personne', { order: 'nom, prenom' });

  /** A new person, whose key is made on the device. */
  create(): Entity<'personne'> {
    return this.base.create({ id: crypto.randomUUID() });
  }

  /** The active children in the cache. */
  getAllEnfantSync(predicate?: Personnes): Entity<'personne'>[] {
    return this.base.getAllLocalSync({ predicate: { ...predicate, personne_type_id: -1, statut: 208 } });
  }
}
