import { AbstractRepository } from './abstract.ts';

/** Badge boards on the walls. */
export class TableauRepository {
  readonly base = new AbstractRepository('tableau');
}
