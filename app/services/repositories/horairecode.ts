import { typeCode } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';

/** Codes of schedules and attendance, with their colours. */
export class HorairecodeRepository {
  readonly base = new AbstractRepository('horairecode', { order: 'code' });

  /** The code that a letter has for children. */
  getHoraireCodeEnfant(code: string): Entity<'horairecode'> | null {
    return this.base.getFirstLocal({ predicate: { code, type: typeCode.enfant } });
  }
}
