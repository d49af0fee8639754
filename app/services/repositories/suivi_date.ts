import { AbstractRepository } from './abstract.ts';

/** Follow-up dates of home daycares and their persons. */
export class SuiviDateRepository {
  readonly base = new AbstractRepository('suivi_date');
}
