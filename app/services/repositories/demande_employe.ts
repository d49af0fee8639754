import type { Entity } from '#domain/entities/index';
import { timeNow } from '#kit/timing/clock';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Demande = Entity<'demande_employe'>;

/** Leave requests of employees: the days asked for, and what was written about them. */
export class DemandeEmployeRepository {
  readonly base = new AbstractRepository('demande_employe', { order: 'date desc' });
  private readonly conversations = new AbstractRepository('demande_employe_conversation');
  private readonly dates = new AbstractRepository('demande_employe_date');
  readonly types = new AbstractRepository('demande_employe_type');

  /** Requests received (0), in process (1), accepted (2) or refused (3). */
  async getAll(statuts: readonly number[], forceRemote = false): Promise<Demande[]> {
    const load = (filterValue: number) =>
      this.base.getAllByFilter({ filterField: 'statut', filterValue, forceRemote });
    await Promise.all(statuts.map(load));
    return this.base.getAllLocalSync({ predicate: { statut: { in: statuts } } });
  }

  getAllConversation(
    query?: RemoteQuery<'demande_employe_conversation'>,
  ): Promise<Entity<'demande_employe_conversation'>[]> {
    return this.conversations.getAll(query);
  }

  getAllDate(query?: RemoteQuery<'demande_employe_date'>): Promise<Entity<'demande_employe_date'>[]> {
    return this.dates.getAll(query);
  }

  getAllType(query?: RemoteQuery<'demande_employe_type'>): Promise<Entity<'demande_employe_type'>[]> {
    return this.types.getAll(query);
  }

  /** A new request; a manager names the employee later. */
  create(personne?: Pick<Entity<'personne'>, 'id' | 'bc_id' | 'usager'>): Demande {
    const date = new Date(timeNow());
    return this.base.create({
      ...(personne && {
        personne_id: personne.id,
        bc_id: personne.bc_id,
        courriel_employe: personne.usager,
      }),
      date,
      statut: 0,
      statut_date: date,
      etat: 1,
    });
  }

  /** `type`: 0 from the employee's side, 1 from the manager's. Without a sender, the system writes. */
  createConversation(demande: Demande, type: 0 | 1, de: string, message: string) {
    return this.conversations.create({
      demande_employe_id: demande.id,
      date: new Date(timeNow()),
      type,
      de,
      message,
    });
  }

  /** One that could not be saved. */
  forgetConversation({ id }: Entity<'demande_employe_conversation'>): void {
    this.conversations.forget(id!);
  }

  /** A day that was asked for, also one that is marked deleted. */
  getDateByIdSync(key: readonly [demande: number, date: Date]): Entity<'demande_employe_date'> | null {
    return this.dates.getLocalById(key, true);
  }

  removeDate(date: Entity<'demande_employe_date'>): void {
    this.dates.remove(date);
  }

  /** Asks for a day; one that was taken back comes back. */
  createDate(demande: Demande, date: Date): Entity<'demande_employe_date'> {
    return this.dates.createOrRestore({ demande_employe_id: demande.id, date });
  }
}
