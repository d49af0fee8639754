import { AbstractRepository } from './abstract.ts';

/** Tasks of the weekly schedules. */
export class HoraireBaseTacheRepository {
  readonly base = new AbstractRepository('horaire_base_tache');
}
