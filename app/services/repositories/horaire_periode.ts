import { AbstractRepository } from './abstract.ts';

/** Schedule periods, and the surveys sent to parents. */
export class HorairePeriodeRepository {
  readonly base = new AbstractRepository('horaire_periode');
}
