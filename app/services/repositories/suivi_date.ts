import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { LocalQuery } from './query.ts';

/** Follow-ups of home daycares, their providers and the persons who live or work there. */
export class SuiviDateRepository {
  readonly base = new AbstractRepository('suivi_date');
  private readonly milieux = new AbstractRepository('suivi_date_mf');
  private readonly personnes = new AbstractRepository('suivi_date_personne');
  private readonly responsables = new AbstractRepository('suivi_date_rsg');

  /** The follow-up events of a home daycare. */
  getAllSuiviDateList(mfId: string, forceRemote = false): Promise<Entity<'suivi_date'>[]> {
    return this.base.getAllByFilter({ filterField: 'mf_id', filterValue: mfId, forceRemote });
  }

  /** The events of one kind of follow-up. */
  getAllEvent(suiviId: number, forceRemote = false): Promise<Entity<'suivi_date'>[]> {
    return this.base.getAllByFilter({
      filterField: 'suivi_id',
      filterValue: suiviId,
      forceRemote,
      parameters: { type: 'event', suiviId },
    });
  }

  getAllSuiviMf(mfId: string, forceRemote = false): Promise<Entity<'suivi_date_mf'>[]> {
    return this.milieux.getAllByFilter({ filterField: 'mf_id', filterValue: mfId, forceRemote });
  }

  /** The dates of everyone who belongs to a home daycare. */
  getAllSuiviPersonne(mfId: string, forceRemote = false): Promise<Entity<'suivi_date_personne'>[]> {
    return this.personnes.getAllByFilter({ filterField: 'personne.mf_id', filterValue: mfId, forceRemote });
  }

  /** Those of somebody who helps there and belongs to another one. */
  getSuiviPersonne(personneId: string, forceRemote = false): Promise<Entity<'suivi_date_personne'>[]> {
    return this.personnes.getAllByFilter({
      filterField: 'personne_id',
      filterValue: personneId,
      forceRemote,
    });
  }

  /** The dates of a provider. */
  getAllSuiviRsg(rsgId: string, forceRemote = false): Promise<Entity<'suivi_date_rsg'>[]> {
    return this.responsables.getAllByFilter({ filterField: 'personne_id', filterValue: rsgId, forceRemote });
  }

  getAllSuiviMfLocal(query?: LocalQuery<'suivi_date_mf'>): Entity<'suivi_date_mf'>[] {
    return this.milieux.getAllLocalSync(query);
  }

  getAllSuiviPersonneLocal(query?: LocalQuery<'suivi_date_personne'>): Entity<'suivi_date_personne'>[] {
    return this.personnes.getAllLocalSync(query);
  }

  getAllSuiviRsgLocal(query?: LocalQuery<'suivi_date_rsg'>): Entity<'suivi_date_rsg'>[] {
    return this.responsables.getAllLocalSync(query);
  }
}
