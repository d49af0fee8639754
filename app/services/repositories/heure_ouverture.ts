import { AbstractRepository } from './abstract.ts';

/** Opening hours of home daycares. */
export class HeureOuvertureRepository {
  readonly base = new AbstractRepository('heure_ouverture');
}
