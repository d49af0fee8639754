import type { Entity } from '../../../../domain/entities/index.ts';
import type { Datacontext } from '../../../services/datacontext.ts';

type Place = Partial<Pick<Entity<'contrat'>, 'installation_id' | 'mf_id' | 'date_debut'>>;

/** An agreement by which a child is expected from Monday to Friday, every week. The next save sends it. */
export function creerEntente({ contrat: contrats }: Datacontext, personneId: string, place: Place) {
  const contrat = Object.assign(contrats.createContrat(personneId), place);
  return { contrat, semaine: creerSemaine(contrats, contrat) };
}

/** The first week of an agreement, with every weekday. */
export function creerSemaine(contrats: Datacontext['contrat'], contrat: Entity<'contrat'>) {
  const { id: contrat_id, mf_id, installation_id } = contrat;
  const semaine = contrats.createContratDetail({ contrat_id, semaine: 1, mf_id, installation_id });
  return Object.assign(semaine, { lundi: 1, mardi: 1, mercredi: 1, jeudi: 1, vendredi: 1 });
}
