import { AbstractRepository } from './abstract.ts';

/** Kinds of follow-ups. */
export class SuiviRepository {
  readonly base = new AbstractRepository('suivi', { order: 'titre' });
}
