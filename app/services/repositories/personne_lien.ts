import type { Entity } from '#domain/entities/index';
import { libelleLien } from '#domain/rules/liens';
import { AbstractRepository } from './abstract.ts';
import { sorted } from './order.ts';
import type { LocalQuery, RemoteQuery } from './query.ts';

type Lien = Entity<'personne_lien'>;
type Personne = Pick<Entity<'personne'>, 'id'>;

/** Ties between persons: parents, emergency contacts, pick-up. */
export class PersonneLienRepository {
  readonly base = new AbstractRepository('personne_lien', { order: 'type' });
  readonly getPersonne_liens = this.base.getAll.bind(this.base);
  private readonly views = new AbstractRepository('v_personne_lien', { order: 'type' });
  private readonly personnes = new AbstractRepository('personne');

  readonly getPersonneLienTypeAsString = libelleLien;

  /** Ties a person to a child; the relation may be chosen later. */
  create(personne: Personne, liee: Personne, type: number | null = null): Lien {
    return this.base.create({ personne_id: personne.id, personne_liee_id: liee.id, type });
  }

  /** The names of the persons tied to each child: who may pick her up. */
  getAllV(query?: RemoteQuery<'v_personne_lien'>): Promise<Entity<'v_personne_lien'>[]> {
    return this.views.getAll(query);
  }

  getAllVLocalSync(query?: LocalQuery<'v_personne_lien'>): Entity<'v_personne_lien'>[] {
    return this.views.getAllLocalSync(query);
  }

  /** After a change of contacts: the next `getAllV` asks the server. */
  clearAllV(): void {
    this.views.clearCached();
  }

  /** A person's ties in both directions, as the server knows them now; the persons at their other ends come along. */
  async getPersonneLienFromPersonne(personneId: string): Promise<Lien[]> {
    const [liens] = await Promise.all([
      this.base.getAll({
        forceRemote: true,
        predicate: { or: [{ personne_id: personneId }, { personne_liee_id: personneId }] },
        parameters: { personneId },
      }),
      this.personnes.getFromSelect({ parameters: { offline: false, personneLieA: personneId } }),
    ]);
    return sorted(liens, 'personne_liee.personne_type_id desc');
  }
}
