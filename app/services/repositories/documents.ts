import { AbstractRepository } from './abstract.ts';

/** Stored documents and photos of persons. */
export class DocumentsRepository {
  readonly base = new AbstractRepository('documents', { order: 'personne1.nom, personne1.prenom' });
}
