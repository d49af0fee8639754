import { AbstractRepository } from './abstract.ts';

/** What was sent to the provincial file transfer, and how it ended. */
export class CsgLogRepository {
  readonly base = new AbstractRepository('csg_log_code');
}
