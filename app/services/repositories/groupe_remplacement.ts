import { AbstractRepository } from './abstract.ts';

/** Groups that hire from the replacement list. */
export class GroupeRemplacementRepository {
  readonly base = new AbstractRepository('groupe_remplacement');
}
