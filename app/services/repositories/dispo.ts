import { AbstractRepository } from './abstract.ts';

/** When employees are available. */
export class DispoRepository {
  readonly base = new AbstractRepository('dispo');
}
