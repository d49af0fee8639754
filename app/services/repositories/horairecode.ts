import { AbstractRepository } from './abstract.ts';

/** Codes of schedules and attendance, with their colours. */
export class HorairecodeRepository {
  readonly base = new AbstractRepository('horairecode', { order: 'code' });
}
