import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Medicament = Entity<'medicament'>;
type Query = Omit<RemoteQuery<'medicament'>, 'parameters' | 'predicate'>;

/** Medications: the client's list, and the system's from which every client may choose. */
export class MedicamentRepository {
  readonly base = new AbstractRepository('medicament', { order: 'description' });
  private readonly personnes = new AbstractRepository('medicament_personne');

  /** The client's own. */
  getAll(query: Query = {}): Promise<Medicament[]> {
    return this.base.getAll({ ...query, predicate: { systeme: { ne: true } } });
  }

  /** The system's, which nobody changes here. */
  getAllSystem(query: Query = {}): Promise<Medicament[]> {
    return this.base.getAllByFilter({
      ...query,
      filterField: 'systeme',
      filterValue: true,
      parameters: { isSystem: true },
    });
  }

  /** The cached drugs of a person. */
  getAllPersonneSync(personne_id: string): Entity<'medicament_personne'>[] {
    return this.personnes.getAllLocalSync({ predicate: { personne_id } });
  }

  removeMedicamentPersonne(row: Entity<'medicament_personne'>): void {
    this.personnes.remove(row);
  }

  /** For a person's file. */
  createMedicamentPersonne(): Entity<'medicament_personne'> {
    return this.personnes.create();
  }
}
