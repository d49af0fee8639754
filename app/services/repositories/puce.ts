import { AbstractRepository } from './abstract.ts';

/** Badges. */
export class PuceRepository {
  readonly base = new AbstractRepository('puce', { order: 'code' });
}
