import { AbstractRepository } from './abstract.ts';

/** Employees to call when someone is missing. */
export class ListeRappelRepository {
  readonly base = new AbstractRepository('liste_rappel');
}
