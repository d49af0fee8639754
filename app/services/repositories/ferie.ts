import { AbstractRepository } from './abstract.ts';

/** Holidays of the client. */
export class FerieRepository {
  readonly base = new AbstractRepository('ferie', { order: 'date_ferie desc' });
}
