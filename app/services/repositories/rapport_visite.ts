import { AbstractRepository } from './abstract.ts';

/** Visit and inspection reports. */
export class RapportVisiteRepository {
  readonly base = new AbstractRepository('rapport_visite');
}
