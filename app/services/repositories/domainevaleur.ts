import { AbstractRepository } from './abstract.ts';

/** Value lists shared by several screens. */
export class DomainevaleurRepository {
  readonly base = new AbstractRepository('domainevaleur', { order: 'description' });
}
