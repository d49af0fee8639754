import { AbstractRepository } from './abstract.ts';

/** Arrivals. */
export class PresenceDebutsRepository {
  readonly base = new AbstractRepository('presence_debuts', { order: 'debut' });
}
