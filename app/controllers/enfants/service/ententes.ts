import type { Entity } from '#domain/entities/index';
import type { Datacontext } from '../../../services/datacontext.ts';

type Place = Partial<Pick<Entity<'contrat'>, 'installation_id' | 'mf_id' | 'date_debut'>>;

export const joursOuvrables = { lundi: 1, mardi: 1, mercredi: 1, jeudi: 1, vendredi: 1 };

/** An agreement by which a child is expected from Monday to Friday, every week. The next save sends it. */
export function creerEntente(
  datacontext: Datacontext,
  personneId: string,
  place: Place,
  isSchool: boolean,
): Entity<'contrat'> {
  const contrat = Object.assign(datacontext.contrat.createContrat(personneId), place);
  for (const semaine of creerSemaine(datacontext, contrat, 1, isSchool))
    Object.assign(semaine, joursOuvrables);
  return contrat;
}

/** A week of an agreement, without any day yet. School services expect a child period by period, never for a day. */
export function creerSemaine(
  { contrat: contrats, service }: Datacontext,
  { id: contrat_id, mf_id, installation_id }: Entity<'contrat'>,
  semaine: number,
  isSchool: boolean,
): Entity<'contrat_detail'>[] {
  // One without hours is for special days.
  const periodes = isSchool ? service.base.getAllLocalSync().filter(({ heure_debut }) => heure_debut) : [];
  return (periodes.length ? periodes.map(({ id }) => id) : [null]).map((service_id) =>
    Object.assign(contrats.createContratDetail({ contrat_id, semaine, mf_id, installation_id }), {
      service_id,
    }),
  );
}
