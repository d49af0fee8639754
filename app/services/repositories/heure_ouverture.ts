import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';

/** Opening hours of home daycares. */
export class HeureOuvertureRepository {
  readonly base = new AbstractRepository('heure_ouverture');

  /** Those of one home daycare. */
  getByRsg(mfId: string, forceRemote = false): Promise<Entity<'heure_ouverture'>[]> {
    return this.base.getAllByFilter({ filterField: 'mf_id', filterValue: mfId, forceRemote });
  }
}
