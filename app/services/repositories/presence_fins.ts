import { AbstractRepository } from './abstract.ts';

/** Departures. */
export class PresenceFinsRepository {
  readonly base = new AbstractRepository('presence_fins', { order: 'fin' });
}
