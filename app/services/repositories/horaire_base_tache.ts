import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';

/** Tasks of the weekly schedules. */
export class HoraireBaseTacheRepository {
  readonly base = new AbstractRepository('horaire_base_tache');

  getHoraireById(id: number, forceRemote = false): Promise<Entity<'horaire_base_tache'> | null> {
    return this.base.getById(id, forceRemote);
  }
}
