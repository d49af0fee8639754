import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { LocalQuery, RemoteQuery } from './query.ts';

/** On the subscriptions that people make in the application. */
const key_value = 'PARAM';

/** Alerts: what there is, what the client has set, and who receives them. */
export class RappelRepository {
  readonly base = new AbstractRepository('rappel', { order: 'description' });
  private readonly settings = new AbstractRepository('rappel_bc');
  private readonly subscriptions = new AbstractRepository('rappel_personne');

  /** The client's settings, after the alerts that they belong to. */
  async getAll(query: RemoteQuery<'rappel_bc'> = {}): Promise<Entity<'rappel_bc'>[]> {
    await Promise.all([this.base.getAll({ forceRemote: query.forceRemote }), this.settings.getAll(query)]);
    return this.settings.getAllLocalSync(query);
  }

  getAllLocalRappel(query?: LocalQuery<'rappel'>): Entity<'rappel'>[] {
    return this.base.getAllLocalSync(query);
  }

  getAllLocalRappelBc(query?: LocalQuery<'rappel_bc'>): Entity<'rappel_bc'>[] {
    return this.settings.getAllLocalSync(query);
  }

  createRappelBc(rappel_id: number): Entity<'rappel_bc'> {
    return this.settings.createOrRestore({ rappel_id });
  }

  /** The alerts that a person receives, as the server knows them now. */
  getRappelPersonneById(personneId: string): Promise<Entity<'rappel_personne'>[]> {
    return this.subscriptions.getAll({
      forceRemote: true,
      predicate: { personne_id: personneId },
      parameters: { personneId },
    });
  }

  getLocalRappelPersonneById(
    rappelId: number,
    personneId: string,
    deleted = false,
  ): Entity<'rappel_personne'> | null {
    return this.subscriptions.getLocalById([rappelId, personneId, key_value], deleted);
  }

  /** Has a person receive an alert; the next save sends it. */
  createRappelPersonne(rappel_id: number, personne_id: string): Entity<'rappel_personne'> {
    return this.subscriptions.createOrRestore({ rappel_id, personne_id, key_value });
  }

  removeRappelPersonne(row: Entity<'rappel_personne'>): void {
    this.subscriptions.remove(row);
  }
}
