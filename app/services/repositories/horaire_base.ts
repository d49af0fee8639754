import { AbstractRepository } from './abstract.ts';

/** Weekly schedules on which planned days are built. */
export class HoraireBaseRepository {
  readonly base = new AbstractRepository('horaire_base');
}
