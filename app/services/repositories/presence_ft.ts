import { inject } from '@angular/core';
import type { SaveResult } from 'breeze-client';
import { statutFt } from '#domain/entities/codes';
import type { Entity, StoredOf } from '#domain/entities/index';
import { type BanqueEmploye, banquesEmploye } from '#domain/rules/banques';
import { dayNumber, daysBetween } from '#domain/rules/cycle';
import { getDuree, toHH_MM } from '#domain/rules/durees';
import { follow } from '#kit/entities/live';
import { NetworkManager } from '../networkManager.ts';
import { AbstractRepository } from './abstract.ts';
import type { LocalQuery } from './query.ts';

type PresenceFt = Entity<'presence_ft'>;
type Ligne = Entity<'presence_ft_ligne'>;
type Repas = Entity<'presence_ft_repas'>;

interface Periode {
  readonly forceRemote?: boolean;
  readonly start?: Date;
  readonly end?: Date;
}

const tuesday = 2;

/** Timesheets of the employees: worked or coded stretches of their days, their lines and meals. */
export class PresenceFtRepository {
  private readonly networkManager = inject(NetworkManager);
  readonly base = new AbstractRepository('presence_ft');
  private readonly lignes = new AbstractRepository('presence_ft_ligne');
  private readonly repas = new AbstractRepository('presence_ft_repas');
  private readonly soldes = new AbstractRepository('educatrice_banque');

  readonly getDuree = getDuree;
  readonly toHH_MM = toHH_MM;

  /** Everybody's rows of a period. The cache also receives older ones, which the hour banks still count. */
  async getAllFt({ forceRemote, ...parameters }: Periode): Promise<PresenceFt[]> {
    return rowsOf(await this.base.getAll({ forceRemote, parameters }), parameters);
  }

  /** One employee's rows of a period, and in the cache those that her hour banks still count. */
  async getAllFtEmploye(employeId: string, { forceRemote, ...period }: Periode): Promise<PresenceFt[]> {
    const rows = await this.base.getAll({ forceRemote, parameters: { employeId, ...period } });
    return rowsOf(rows, period).filter(({ personne_id }) => personne_id === employeId);
  }

  getAllFtLigne({ forceRemote, ...parameters }: Periode = {}): Promise<Ligne[]> {
    return this.lignes.getAll({ forceRemote, parameters });
  }

  getAllFtRepas({ forceRemote, ...parameters }: Periode = {}): Promise<Repas[]> {
    return this.repas.getAll({ forceRemote, parameters });
  }

  getAllFtLigneLocalSync(query?: LocalQuery<'presence_ft_ligne'>): Ligne[] {
    return this.lignes.getAllLocalSync(query);
  }

  getAllFtRepasLocalSync(query?: LocalQuery<'presence_ft_repas'>): Repas[] {
    return this.repas.getAllLocalSync(query);
  }

  /** A new row that counts. */
  create(values?: Partial<StoredOf<'presence_ft'>>): PresenceFt {
    return this.base.create({ statut: statutFt.comptee, ...values });
  }

  createLigne(values: Omit<StoredOf<'presence_ft_ligne'>, 'id'>): Ligne {
    return this.lignes.create(values);
  }

  /** Timesheets follow the schedule in the back-end: there is nothing to make here. */
  createFromPresence(): void {
    return undefined;
  }

  /** Opens the timesheets of a period: a row without hours on each Tuesday. Nothing without persons. */
  async createEmpty(
    personnes: readonly Pick<Entity<'personne'>, 'id'>[] | null | undefined,
    installation_id: number | null,
    start: Date,
    end: Date,
  ): Promise<SaveResult | null> {
    if (!personnes?.length) return null;
    for (const { id: personne_id } of personnes) {
      for (const start_time of daysBetween(new Date(new Date(start).setHours(0, 0, 0, 0)), end)) {
        if (start_time.getDay() === tuesday) this.base.create({ personne_id, installation_id, start_time });
      }
    }
    return this.networkManager.saveChanges(this.base.manager);
  }

  /**
   * The hour banks of an employee at the end of a period, pending changes included: what was noted for later ones is in
   * the cache or not, as the user has looked at them.
   */
  getAllLocalFtByBanqueSync(
    personne: Pick<Entity<'personne'>, 'id'> | null | undefined,
    start: Date,
    end: Date,
  ): BanqueEmploye<Entity<'educatrice_banque'>, PresenceFt>[] {
    if (!personne?.id) return [];
    follow('banque');
    follow('banque_calcul');
    const predicate = { personne_id: personne.id };
    const rows = this.base
      .getAllLocalSync({ predicate })
      .filter(({ start_time }) => start_time && dayNumber(start_time) <= dayNumber(end));
    return banquesEmploye(this.soldes.getAllLocalSync({ predicate }), rows, { start, end });
  }
}

const rowsOf = (rows: readonly PresenceFt[], { start, end }: Periode): PresenceFt[] =>
  rows.filter(
    ({ start_time }) =>
      start_time &&
      (!start || dayNumber(start) <= dayNumber(start_time)) &&
      (!end || dayNumber(start_time) <= dayNumber(end)),
  );
