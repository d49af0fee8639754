import { AbstractRepository } from './abstract.ts';

/** Alerts and who receives them. */
export class RappelRepository {
  readonly base = new AbstractRepository('rappel', { order: 'description' });
}
