import { inject } from '@angular/core';
import { typeCode } from '#domain/entities/codes';
import type { Entity, StoredOf } from '#domain/entities/index';
import { remplacementsDe } from '#domain/rules/remplacements';
import { timeNow } from '#kit/timing/clock';
import { NetworkManager } from '../networkManager.ts';
import { AbstractRepository } from './abstract.ts';
import type { LocalQuery, Projected, RemoteQuery } from './query.ts';

type Horaire = Entity<'horaire'>;

/** Planned days of children and employees. */
export class HoraireRepository {
  private readonly networkManager = inject(NetworkManager);
  readonly base = new AbstractRepository('horaire');
  private readonly modifications = new AbstractRepository('horaire_modification');

  /** A planned day of a person, or of nobody yet. */
  create(
    personne?: Pick<Entity<'personne'>, 'id' | 'bc_id' | 'mf_id'> | null,
    installation_id: number | null = null,
    values?: Partial<StoredOf<'horaire'>>,
  ): Horaire {
    return this.base.createInOrder({
      ...values,
      ...(personne && {
        personne_id: personne.id,
        bc_id: personne.bc_id,
        mf_id: personne.mf_id,
        installation_id,
      }),
    });
  }

  /** Today's rows. */
  getHoraireAujourdhui(query?: RemoteQuery<'horaire'>): Promise<Horaire[]> {
    return this.base.getAll({ ...query, parameters: { aujourdhui: true } });
  }

  getHoraireById(id: number, forceRemote = false): Promise<Horaire | null> {
    // By which the server also finds a shift that a model gives.
    return this.base.getById(id, forceRemote, { parameters: { horaireId: id } });
  }

  getLocalHoraireByIdSync(id: number): Horaire | null {
    return this.base.getLocalById(id);
  }

  /** The cached rows that replace a row. */
  getAllLinkedHoraireLocal(id: number): Horaire[] {
    return this.base.getAllLocalSync({ predicate: { horaire_id: id } });
  }

  /** Who comes in her place, and the shifts that still wait for somebody. */
  getRemplacements(id: number): Horaire[] {
    return remplacementsDe(
      id,
      (one) => this.getAllLinkedHoraireLocal(one!),
      ({ horairecode }) => horairecode?.type === typeCode.absence,
    );
  }

  /** Somebody may have been found meanwhile: her shift must not go with one that waits for nobody any more. */
  async loadReplacements({ id, start_time }: Horaire): Promise<void> {
    const parameters = { paramDate: start_time, paramDateFin: start_time };
    await this.base.getAll({ forceRemote: true, predicate: { horaire_id: id }, parameters });
  }

  /**
   * Who is not away after all needs nobody in her place; who was found for it already keeps her shift. `suite`: the
   * absence that they all fill instead.
   */
  dropReplacements(id: number, suite: number | null = null): Horaire[] {
    const rows = this.getRemplacements(id);
    for (const row of rows) {
      if (row.personne_id || suite) row.horaire_id = suite;
      else this.base.remove(row);
    }
    return rows;
  }

  /** The cached rows as a flat list to show. */
  getHoraireListe(query?: LocalQuery<'horaire'>): Projected[] {
    return this.base.getPartialLocal({ ...query, select: listed });
  }

  /** Notes who changed a row, and sends that alone. */
  async createHoraireModification(horaire_id: number, personne_id: string): Promise<void> {
    const values = { horaire_id, personne_id, date_modification: new Date(timeNow()) };
    await this.networkManager.saveChanges(this.base.manager, { only: [this.modifications.create(values)] });
  }
}

const listed = [
  'id',
  'personne.nomcomplet',
  'personne.nom',
  'personne.prenom',
  'milieu_familial.nom',
  'fonction.description',
  'installation.nom',
  'start_time',
  'end_time',
  'horairecode.code',
].join();
