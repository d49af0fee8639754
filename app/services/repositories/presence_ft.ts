import { AbstractRepository } from './abstract.ts';

/** Lines of the employees' timesheets. */
export class PresenceFtRepository {
  readonly base = new AbstractRepository('presence_ft');
}
