import { AbstractRepository } from './abstract.ts';

/** Roles held by persons. */
export class RolePersonneRepository {
  readonly base = new AbstractRepository('role_personne');
}
