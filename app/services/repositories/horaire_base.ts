import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';

type Modele = Entity<'horaire_base'>;

/** Schedule models: cycles of one or more weeks that an employee, or nobody yet, follows during a period. */
export class HoraireBaseRepository {
  readonly base = new AbstractRepository('horaire_base');

  /** A new model without a cycle; without a person it is a shift that waits for somebody. */
  create(
    { id: horaire_periode_id, bc_id }: Pick<Entity<'horaire_periode'>, 'id' | 'bc_id'>,
    personne_generate_id: string | null = null,
  ): Modele {
    return this.base.create({
      horaire_periode_id,
      bc_id,
      personne_generate_id,
      horaire_base_description: 'Horaire de base',
      cycle_horaire: 0,
      jour_semaine_trav: 5,
      debut_rotation: 1,
      type: 0,
      dimanche: false,
      lundi: false,
      mardi: false,
      mercredi: false,
      jeudi: false,
      vendredi: false,
      samedi: false,
    });
  }

  /** The cached models of a period, by the names of those who follow them. */
  getAllLocalSyncByPeriodeId(horaire_periode_id: number): Modele[] {
    return this.base.getAllLocalSync({
      predicate: { horaire_periode_id },
      order: 'personne.nom, personne.prenom',
    });
  }

  getHoraireById(id: number, forceRemote = false): Promise<Modele | null> {
    return this.base.getById(id, forceRemote);
  }
}
