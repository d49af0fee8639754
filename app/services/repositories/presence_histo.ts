import { AbstractRepository } from './abstract.ts';

/** Attendance: one record for a person's period of a day. */
export class PresenceHistoRepository {
  readonly base = new AbstractRepository('presence_histo', { order: 'start_time' });
}
