import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';

/** Planned days, by themselves: exceptions to what the models give. */
export class HoraireExceptionRepository {
  readonly base = new AbstractRepository('horaire');

  getHoraireById(id: number, forceRemote = false): Promise<Entity<'horaire'> | null> {
    return this.base.getById(id, forceRemote);
  }
}
