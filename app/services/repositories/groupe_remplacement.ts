import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Remplacant = Entity<'groupe_remplacement'>;

/** Children who are offered a place that falls free in a group, in their order. */
export class GroupeRemplacementRepository {
  readonly base = new AbstractRepository('groupe_remplacement');

  /** The first of the rows; an empty list when there is none. */
  async getGroupeRemplacement(query?: RemoteQuery<'groupe_remplacement'>): Promise<Remplacant | []> {
    const [row] = await this.base.getAll(query);
    return row ?? [];
  }

  /** `type_envoi`: 0 every day, 1 on days of the agreement, 2 on the others. */
  create(
    groupe: Pick<Entity<'milieu_familial'>, 'id'>,
    enfant: Pick<Entity<'personne'>, 'id'>,
    ordre: number,
    type_envoi: number,
  ): Remplacant {
    return this.base.create({ mf_id: groupe.id, personne_id: enfant.id, ordre, type_envoi });
  }
}
