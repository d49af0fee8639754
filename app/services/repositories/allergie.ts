import { AbstractRepository } from './abstract.ts';

/** Allergies of the client's list. */
export class AllergieRepository {
  readonly base = new AbstractRepository('allergie', { order: 'description' });
}
