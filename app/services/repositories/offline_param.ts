import { AbstractRepository } from './abstract.ts';

/** What to copy on the device for work without a connection. */
export class OfflineParamRepository {
  readonly base = new AbstractRepository('offline_param');
}
