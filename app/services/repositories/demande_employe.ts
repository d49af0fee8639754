import { AbstractRepository } from './abstract.ts';

/** Leave requests of the employees. */
export class DemandeEmployeRepository {
  readonly base = new AbstractRepository('demande_employe');
}
