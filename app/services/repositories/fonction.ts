import { AbstractRepository } from './abstract.ts';

/** Functions that employees hold. */
export class FonctionRepository {
  readonly base = new AbstractRepository('fonction', { order: 'description' });
}
