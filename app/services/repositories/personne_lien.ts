import { AbstractRepository } from './abstract.ts';

/** Ties between persons: parents, emergency contacts, pick-up. */
export class PersonneLienRepository {
  readonly base = new AbstractRepository('personne_lien', { order: 'type' });
}
