import type { Entity } from '#domain/entities/index';
import { today } from '#kit/timing/house';
import { AbstractRepository } from './abstract.ts';
import type { LocalQuery, RemoteQuery } from './query.ts';

/** Hour banks: their rules, and the balances of the employees. */
export class BanqueRepository {
  readonly base = new AbstractRepository('banque', { order: 'description' });
  private readonly calculs = new AbstractRepository('banque_calcul');
  private readonly soldes = new AbstractRepository('educatrice_banque');
  private readonly clients = new AbstractRepository('bureau_coord');

  /** The banks, with their rules and balances. */
  getAll(query?: RemoteQuery<'banque'>): Promise<Entity<'banque'>[]> {
    return this.base.getAll({ expands: 'banque_calcul,educatrice_banque', ...query });
  }

  /** The banks alone. */
  getAllBanque(query?: RemoteQuery<'banque'>): Promise<Entity<'banque'>[]> {
    return this.base.getAll(query);
  }

  getAllBanqueCalcul(query?: RemoteQuery<'banque_calcul'>): Promise<Entity<'banque_calcul'>[]> {
    return this.calculs.getAll(query);
  }

  getAllEducatriceBanque(query?: RemoteQuery<'educatrice_banque'>): Promise<Entity<'educatrice_banque'>[]> {
    return this.soldes.getAll(query);
  }

  getAllEducatriceBanqueSync(query?: LocalQuery<'educatrice_banque'>): Entity<'educatrice_banque'>[] {
    return this.soldes.getAllLocalSync(query);
  }

  create(): Entity<'banque'> {
    return this.base.create({ bc_id: this.clients.getFirstLocal()?.id ?? null });
  }

  /** A rule by which a code takes from a bank, from today on. */
  createCalcul(
    { id: banque_id }: Pick<Entity<'banque'>, 'id'>,
    { id: horairecode_id }: Pick<Entity<'horairecode'>, 'id'>,
  ): Entity<'banque_calcul'> {
    return this.calculs.create({ banque_id, horairecode_id, date_debut: today(), type: -1 });
  }

  /** A balance that holds from today on, of no bank and nobody yet. */
  createSolde(): Entity<'educatrice_banque'> {
    return this.soldes.create({ date_solde: today() });
  }
}
