import { etat } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { type PersonneEnGroupe, tailleGroupe } from '#domain/rules/tailleGroupe';
import { timeNow } from '#kit/timing/clock';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Groupe = Entity<'milieu_familial'>;
type Query = RemoteQuery<'milieu_familial'>;

const isOpen = ({ statut }: Groupe): boolean => (statut ?? etat.actif) === etat.actif;

/** Groups and home daycares. */
export class MilieuFamilialRepository {
  readonly base = new AbstractRepository('milieu_familial', { order: 'nom' });

  /** Without a condition, the active ones. */
  getAll(query: Query = {}): Promise<Groupe[]> {
    return this.base.getAll({ predicate: { statut: etat.actif }, ...query });
  }

  /** Also the inactive and archived ones. */
  getAllStatus(query?: Query): Promise<Groupe[]> {
    return this.base.getAll({ ...query, parameters: { allStatus: true } });
  }

  /** The cache also holds closed ones that a visit or a report names: for a new one they are not offered. */
  getActiveLocal(): Groupe[] {
    return this.base.getAllLocalSync({ order: 'nom' }).filter(isOpen);
  }
  isActive(id: string | null): boolean {
    const groupe = id && this.base.getLocalById(id);
    return !!groupe && isOpen(groupe);
  }

  /** A new active group, whose key is made on the device. */
  create(): Groupe {
    const now = new Date(timeNow());
    return this.base.create({
      id: crypto.randomUUID(),
      statut: etat.actif,
      date_modif: now,
      check_histo: now,
    });
  }

  /** How many persons a group counts; `withPersonneNoContract`: also those who are not expected. */
  calculTailleGroupe(
    groupe: { readonly personnes?: readonly PersonneEnGroupe[] },
    withPersonneNoContract = false,
  ): number {
    return tailleGroupe(groupe.personnes ?? [], withPersonneNoContract);
  }
}
