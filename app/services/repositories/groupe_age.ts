import { AbstractRepository } from './abstract.ts';

/** Age groups and their ratios. */
export class GroupeAgeRepository {
  readonly base = new AbstractRepository('groupe_age', { order: 'description' });
  readonly getGroupe_ages = this.base.getAll.bind(this.base);
}
