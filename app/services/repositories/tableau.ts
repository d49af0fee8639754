import { inject } from '@angular/core';
import type { Entity, TypeName } from '#domain/entities/index';
import { takeBack } from '#kit/entities/saves';
import { NetworkManager } from '../networkManager.ts';
import { Security } from '../security.ts';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Tableau = Entity<'tableau'>;
type Forced = Pick<RemoteQuery<TypeName>, 'forceRemote' | 'inBackground'>;

/** Badge boards on the walls, and the doors that badges open. */
export class TableauRepository {
  readonly base = new AbstractRepository('tableau', { order: 'description' });
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);
  /** Badges that a board has read before it belonged to an installation. */
  readonly associations = new AbstractRepository('tableau_temporary_association');
  /** The computers that run the boards. */
  readonly ordinateurs = new AbstractRepository('bc_remote_access');
  private readonly pannes = new AbstractRepository('tableau_panne', { order: 'start_time' });
  private readonly personnes = new AbstractRepository('tableau_personne');

  readonly getAllBcRemoteAccess = this.ordinateurs.getAll.bind(this.ordinateurs);
  readonly getAllTableauPanne = this.pannes.getAll.bind(this.pannes);
  readonly getAllTableauPersonne = this.personnes.getAll.bind(this.personnes);
  readonly getAllTableauTemporaryAssociation = this.associations.getAll.bind(this.associations);

  /** The boards, with what `etat` tells of them. */
  async getAll(query?: Forced): Promise<Tableau[]> {
    const [tableaux] = await Promise.all([
      this.base.getAll(query),
      this.ordinateurs.getAll(query),
      this.pannes.getAll(query),
      this.personnes.getAll(query),
      this.associations.getAll(query),
    ]);
    return tableaux;
  }

  /** Those of one type as the server has them now; 2: the doors. */
  getAllByType(type: number): Promise<Tableau[]> {
    return this.base.getAll({ forceRemote: true, predicate: { type }, parameters: { type } });
  }

  /** How a board is doing; views that read it in `live` follow. */
  etat({ id }: Tableau) {
    const [panne] = this.pannes.getAllLocalSync({ predicate: { tableau_id: id } });
    return {
      running: !panne,
      /** When it was last heard of, if it is silent. */
      lastScan: panne?.start_time ?? null,
      /** The signed-in user is told when it falls silent. */
      assigned: !!this.subscription(id),
    };
  }

  /** Tells the signed-in user when the board falls silent. */
  async assignUser({ id }: Tableau): Promise<void> {
    if (this.subscription(id)) return;
    await this.save(this.personnes.create({ tableau_id: id, personne_id: this.security.getUserId() }));
  }

  async unassignUser({ id }: Tableau): Promise<void> {
    const subscription = this.subscription(id);
    if (!subscription) return;
    this.personnes.remove(subscription);
    await this.save(subscription);
  }

  /** Other changes go on waiting for the user's own save. */
  private async save(subscription: Entity<'tableau_personne'>): Promise<void> {
    try {
      await this.networkManager.saveChanges(this.base.manager, { only: [subscription] });
    } catch (error) {
      takeBack([subscription]);
      throw error;
    }
  }

  private subscription(tableau_id: number | null): Entity<'tableau_personne'> | null {
    return this.personnes.getFirstLocal({
      predicate: { tableau_id, personne_id: this.security.getUserId() },
    });
  }
}
