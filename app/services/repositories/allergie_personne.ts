/*
 * Gives access to allergie_personne rows, ordered by id.
 */
import { AbstractRepository } from './abstract.ts';

/** Allergies of persons. */
export class AllergiePersonneRepository {
  readonly base = new AbstractRepository('allergie_personne', { order: 'id' });
}
