import { AbstractRepository } from './abstract.ts';

/** Service agreements of the children and their weeks. */
export class ContratRepository {
  readonly base = new AbstractRepository('contrat');
}
