import { AbstractRepository } from './abstract.ts';

/** Employees' places in the weekly schedules. */
export class HoraireBaseEmployeRepository {
  readonly base = new AbstractRepository('horaire_base_employe');
}
