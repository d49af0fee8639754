import type { Entity } from '../../../domain/entities/index.ts';
import { AbstractRepository } from './abstract.ts';

type Visite = Entity<'visitemf'>;

/** Visits planned at home daycares. */
export class VisitemfRepository {
  readonly base = new AbstractRepository('visitemf');

  /** A new visit, planned by that person. */
  create(personne_id: string): Visite {
    return this.base.create({ id: `${personne_id}${Date.now()}`, personne_id });
  }

  /** The calendar writes the home daycare under one name and reads it under the other. */
  setMilieu(visite: Visite, mf_id: string | null): void {
    Object.assign(visite, { rsg_id: mf_id, mf_id });
  }
}
