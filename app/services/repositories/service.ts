import { AbstractRepository } from './abstract.ts';

/** Services and periods of the day. */
export class ServiceRepository {
  readonly base = new AbstractRepository('service', { order: 'description' });
}
