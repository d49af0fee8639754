import type { Entity, StoredOf } from '#domain/entities/index';
import { ententesDuJour } from '#domain/rules/ententes';
import { followAll } from '#kit/entities/live';
import { timeNow } from '#kit/timing/clock';
import { today } from '#kit/timing/house';
import { AbstractRepository } from './abstract.ts';
import type { LocalQuery, Projection, RemoteQuery } from './query.ts';

type Contrat = Entity<'contrat'>;
type Semaine = Entity<'contrat_detail'>;

/** Service agreements: on which days of which weeks children are expected, in which group and for which services. */
export class ContratRepository {
  readonly base = new AbstractRepository('contrat');
  private readonly semaines = new AbstractRepository('contrat_detail');

  /** A child's agreements, after a new load of them and of their weeks. */
  async getAllContrat(personneId: string): Promise<Contrat[]> {
    const query = { forceRemote: true, parameters: { personneId } };
    const contrats = await this.base.getAll({ ...query, predicate: { personne_id: personneId } });
    const ids = contrats.map(({ id }) => id);
    // Conditions name this child's rows alone: those of others stay in the cache.
    if (ids.length) await this.semaines.getAll({ ...query, predicate: { contrat_id: { in: ids } } });
    return this.getContratsByPersonneIdLocal(personneId);
  }

  /** A person's agreements with their parents, weeks and services, oldest first. */
  getAllContratByEmpl(personneId: string, forceRemote = false): Promise<Contrat[]> {
    return this.base.getAllByFilter({
      forceRemote,
      filterField: 'personne_id',
      filterValue: personneId,
      order: 'date_debut',
      expands: 'contrat_parent,contrat_detail,contrat_detail.service',
    });
  }

  getAllContratLocalSync(query?: LocalQuery<'contrat'>): Contrat[] {
    return this.base.getAllLocalSync(query);
  }

  getAllContratDetailLocalSync(query?: LocalQuery<'contrat_detail'>): Semaine[] {
    return this.semaines.getAllLocalSync(query);
  }

  getContratsByPersonneIdLocal(personneId: string, order?: string): Contrat[] {
    return this.base.getAllLocalSync({ predicate: { personne_id: personneId }, order });
  }

  /** A new agreement of a child, from today on. */
  createContrat(personne_id: string): Contrat {
    return this.base.create({
      personne_id,
      periodicite: 1,
      date_debut: today(),
      check_histo: new Date(timeNow()),
    });
  }

  /** A week of an agreement, on whose days nobody is expected yet; its group and place are the agreement's unless given. */
  createContratDetail(
    values: Pick<StoredOf<'contrat_detail'>, 'contrat_id' | 'semaine'> &
      Partial<Pick<StoredOf<'contrat_detail'>, 'mf_id' | 'installation_id'>>,
  ): Semaine {
    return this.semaines.create({ ...values, check_histo: new Date(timeNow()) });
  }

  removeContratDetail(semaine: Semaine): void {
    this.semaines.remove(semaine);
  }

  /** The services for which each child is expected on a date, by the cached agreements. */
  getAllEntenteDay(date: Date) {
    followAll();
    return ententesDuJour(this.base.getAllLocalSync(), this.semaines.getAllLocalSync(), date);
  }

  /** Agreements, or some of their fields. */
  getAllContratDetail(query: RemoteQuery<'contrat'> & Partial<Projection> = {}): Promise<Contrat[]> {
    return query.select ? this.base.getFromSelect<Contrat>(query) : this.base.getAll(query);
  }

  getAllContratWithSelect(
    query: Pick<RemoteQuery<'contrat'>, 'forceRemote' | 'parameters'>,
  ): Promise<Contrat[]> {
    return this.base.getFromSelect<Contrat>(query);
  }

  getAllContratDetailWithSelect(
    query: Pick<RemoteQuery<'contrat_detail'>, 'forceRemote' | 'parameters'>,
  ): Promise<Semaine[]> {
    return this.semaines.getFromSelect<Semaine>(query);
  }
}
