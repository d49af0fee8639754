import { AbstractRepository } from './abstract.ts';

/** Planned days of children and employees. */
export class HoraireRepository {
  readonly base = new AbstractRepository('horaire');
}
