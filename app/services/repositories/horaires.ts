import { AbstractRepository } from './abstract.ts';

/** Changes that touch many planned days at once. */
export class HorairesRepository {
  readonly base = new AbstractRepository('horaire');
}
