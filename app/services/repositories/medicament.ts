import { AbstractRepository } from './abstract.ts';

/** Medications of the client's list. */
export class MedicamentRepository {
  readonly base = new AbstractRepository('medicament', { order: 'description' });
}
