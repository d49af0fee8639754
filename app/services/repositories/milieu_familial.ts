import { AbstractRepository } from './abstract.ts';

/** Groups and home daycares. */
export class MilieuFamilialRepository {
  readonly base = new AbstractRepository('milieu_familial', { order: 'nom' });
}
