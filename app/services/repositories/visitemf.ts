import { AbstractRepository } from './abstract.ts';

/** Visits planned at home daycares. */
export class VisitemfRepository {
  readonly base = new AbstractRepository('visitemf');
}
