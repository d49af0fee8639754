import { AbstractRepository } from './abstract.ts';

/** Hour banks of the employees. */
export class BanqueRepository {
  readonly base = new AbstractRepository('banque', { order: 'description' });
}
