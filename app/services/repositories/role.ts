import { AbstractRepository } from './abstract.ts';

/** Roles that a user can hold. */
export class RoleRepository {
  readonly base = new AbstractRepository('role', { order: 'description' });
}
