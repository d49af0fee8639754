import { AbstractRepository } from './abstract.ts';

/** Regulations that visits refer to. */
export class ReglementRepository {
  readonly base = new AbstractRepository('reglement');
}
