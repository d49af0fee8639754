import { AbstractRepository } from './abstract.ts';

/** Daily journals of the children. */
export class JournalRepository {
  readonly base = new AbstractRepository('journal', { order: 'personne1.nom, personne1.prenom' });
}
