import { AbstractRepository } from './abstract.ts';

/** Display and behaviour settings, one row a user. */
export class UserOptionRepository {
  readonly base = new AbstractRepository('user_option');
}
