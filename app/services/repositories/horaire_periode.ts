import { inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import type { Where } from '#domain/entities/where';
import { concerne, estOuvert } from '#domain/rules/sondages';
import { timeNow } from '#kit/timing/clock';
import { houseTime } from '#kit/timing/house';
import { NetworkManager } from '../networkManager.ts';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Periode = Entity<'horaire_periode'>;
type Sondage = Entity<'horaire_sondage'>;
type Reponse = Entity<'horaire_sondage_reponse'>;
type Asked = Pick<RemoteQuery<'horaire_sondage'>, 'forceRemote' | 'predicate'>;

const [employes, enfants] = [0, 1];
const portail = 2;

/** Schedule periods, and the surveys by which parents tell when their children come. */
export class HorairePeriodeRepository {
  private readonly networkManager = inject(NetworkManager);
  readonly base = new AbstractRepository('horaire_periode');
  private readonly sondages = new AbstractRepository('horaire_sondage');
  private readonly reponses = new AbstractRepository('horaire_sondage_reponse');

  getAllEmploye(query?: RemoteQuery<'horaire_periode'>): Promise<Periode[]> {
    return this.getAllOfType(employes, query);
  }

  getAllEnfant(query?: RemoteQuery<'horaire_periode'>): Promise<Periode[]> {
    return this.getAllOfType(enfants, query);
  }

  /** The cached period, also one that is marked deleted. */
  getByIdSync(id: number): Periode | null {
    return this.base.getLocalById(id, true);
  }

  getHoraireById(id: number, forceRemote = false): Promise<Periode | null> {
    return this.base.getById(id, forceRemote);
  }

  async getAllHoraireSondage(query: Asked = {}): Promise<Sondage[]> {
    await this.sondages.getAll(query);
    return this.sondages.getAllLocalSync({ predicate: query.predicate, order: 'dateDebut' });
  }

  /** The surveys that parents answer on their portal. */
  async getAllPortailHoraireSondage(forceRemote = false): Promise<Sondage[]> {
    await this.sondages.getAllByFilter({ forceRemote, filterField: 'type', filterValue: portail });
    return this.sondages.getAllLocalSync({ predicate: { type: portail }, order: 'dateDebut' });
  }

  /** The cached surveys that parents can answer on their portal now. */
  getAllPortailOuvertsSync(): Sondage[] {
    const now = houseTime();
    return this.sondages
      .getAllLocalSync({ predicate: { type: portail }, order: 'dateDebut' })
      .filter((sondage) => estOuvert(sondage, now));
  }

  /** The cached answers about a child. */
  getHoraireSondageReponsePersonneSync(personne_id: string): Reponse[] {
    return this.reponses.getAllLocalSync({ predicate: { personne_id } });
  }

  /** The cached surveys, newest first. */
  getAllHoraireSondageSync(): Sondage[] {
    return this.sondages.getAllLocalSync({ order: 'dateDebut desc' });
  }

  /** The cached surveys that ask about a date and can be answered now. */
  getAllHoraireSondageByDateSync(date: Date, predicate?: Where<'horaire_sondage'>): Sondage[] {
    const now = houseTime();
    return this.sondages
      .getAllLocalSync({ predicate, order: 'dateDebut' })
      .filter((sondage) => concerne(sondage, date) && estOuvert(sondage, now));
  }

  getAllPortailHoraireSondageByDateSync(date: Date): Sondage[] {
    return this.getAllHoraireSondageByDateSync(date, { type: portail });
  }

  /** The answers to a survey. */
  getHoraireSondageReponse(horaireSondageId: number, forceRemote = false): Promise<Reponse[]> {
    return this.reponses.getAllByFilter({
      forceRemote,
      filterField: 'horaire_sondage_id',
      filterValue: horaireSondageId,
      parameters: { horaireSondageId },
    });
  }

  /** The answers about a child. */
  getHoraireSondageReponsePersonne(personneId: string, forceRemote = false): Promise<Reponse[]> {
    return this.reponses.getAllByFilter({
      forceRemote,
      filterField: 'personne_id',
      filterValue: personneId,
      parameters: { personneId },
    });
  }

  /** A survey in preparation for the parents' portal. */
  createSondage(horaire_periode_id: number): Sondage {
    return this.sondages.create({ horaire_periode_id, statut: 0, type: portail });
  }

  /** Marks the survey deleted; the next save deletes it. */
  removeSondage(sondage: Sondage): void {
    this.sondages.remove(sondage);
  }

  /** Answers a survey for a child, and sends that alone. A refused answer leaves nothing behind. */
  async addSondageAnswer(
    answer: Pick<Reponse, 'horaire_sondage_id' | 'parent_id' | 'personne_id' | 'note'>,
  ): Promise<void> {
    const reponse = this.reponses.create({ ...answer, date_reponse: new Date(timeNow()) });
    try {
      await this.networkManager.saveChanges(this.base.manager, { only: [reponse] });
    } catch (error) {
      this.reponses.forget(reponse.id!);
      throw error;
    }
  }

  /** Each type is asked of the server once, so that the periods of one don't stand for those of the other. */
  private async getAllOfType(
    type: number,
    { predicate, order, ...query }: RemoteQuery<'horaire_periode'> = {},
  ): Promise<Periode[]> {
    await this.base.getAllByFilter({ ...query, filterField: 'type', filterValue: type });
    return this.base.getAllLocalSync({
      predicate: predicate ? { and: [{ type }, predicate] } : { type },
      order,
    });
  }
}
