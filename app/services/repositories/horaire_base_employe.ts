import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';

/** Employees' places in the weekly schedules. */
export class HoraireBaseEmployeRepository {
  readonly base = new AbstractRepository('horaire_base_employe');

  getHoraireById(id: number, forceRemote = false): Promise<Entity<'horaire_base_employe'> | null> {
    return this.base.getById(id, forceRemote);
  }
}
