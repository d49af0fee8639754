import { AbstractRepository } from './abstract.ts';

/** Schedule models. */
export class HoraireBaseModeleRepository {
  readonly base = new AbstractRepository('horaire_base_modele');
}
