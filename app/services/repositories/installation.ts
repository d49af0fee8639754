import { etat } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Installation = Entity<'installation'>;

/** The client's sites. */
export class InstallationRepository {
  readonly base = new AbstractRepository('installation', { order: 'nom' });

  /** Also the archived ones. */
  getAllStatus(query?: RemoteQuery<'installation'>): Promise<Installation[]> {
    return this.base.getAll({ ...query, parameters: { allStatus: true } });
  }

  /** A new active site. */
  create(): Installation {
    return this.base.create({ statut: etat.actif, type: 0 });
  }
}
