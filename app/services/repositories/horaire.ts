import type { Entity } from '../../../domain/entities/index.ts';
import { AbstractRepository } from './abstract.ts';

/** Planned days of children and employees. */
export class HoraireRepository {
  readonly base = new AbstractRepository('horaire');

  getHoraireAujourdhui(forceRemote = false): Promise<Entity<'horaire'>[]> {
    return this.base.getAll({ forceRemote, parameters: { aujourdhui: true } });
  }
}
