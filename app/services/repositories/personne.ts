import type { Entity } from '../../../domain/entities/index.ts';
import type { Where } from '../../../domain/entities/where.ts';
import { AbstractRepository } from './abstract.ts';

/** Persons: children, parents, employees, providers and users. */
export class PersonneRepository {
  readonly base = new AbstractRepository('personne', { order: 'nom, prenom' });
  private readonly milieux = new AbstractRepository('personne_mf');

  /** A new person, whose key is made on the device. */
  create(): Entity<'personne'> {
    return this.base.create({ id: crypto.randomUUID() });
  }

  /** The links of persons to groups and home daycares. */
  getAllPersonneMf(forceRemote = false): Promise<Entity<'personne_mf'>[]> {
    return this.milieux.getAll({ forceRemote });
  }

  /** The active children in the cache. */
  getAllEnfantSync(predicate?: Where<'personne'>): Entity<'personne'>[] {
    return this.base.getAllLocalSync({ predicate: { ...predicate, personne_type_id: -1, statut: 208 } });
  }
}
