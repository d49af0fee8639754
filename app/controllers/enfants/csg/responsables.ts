import type { Entity } from '#domain/entities/index';
import { dayNumber } from '#domain/rules/cycle';

type Contrat = Entity<'contrat'>;
type Lien = Entity<'personne_lien'>;
type Personne = Entity<'personne'>;

/** The last day of an agreement belongs to it. */
export function getStatutEntente(
  { date_debut, date_fin }: Pick<Contrat, 'date_debut' | 'date_fin'>,
  now: Date,
): 'courante' | 'archivée' | 'future' {
  const today = dayNumber(now);
  if (date_fin && today > dayNumber(date_fin)) return 'archivée';
  return date_debut && today >= dayNumber(date_debut) ? 'courante' : 'future';
}

interface Responsable {
  readonly personne: Personne;
  /** What she is to the child. */
  readonly lien: Lien | undefined;
}
interface Responsables {
  readonly responsable?: Responsable;
  readonly autreResponsable?: Responsable;
  readonly autreParent?: Responsable;
}

/** Codes of parents among the ties. */
const parents: readonly (number | null)[] = [1, -106, -107, -119];

/** Who answers for a child by her current agreements, and her other parent. Of several the last one counts. */
export function responsablesOf(
  contrats: readonly Contrat[],
  liens: readonly Lien[],
  now: Date,
): Responsables {
  const courants = contrats.filter((contrat) => getStatutEntente(contrat, now) === 'courante');
  const avecLien = (personne: Personne | null | undefined): Responsable | undefined =>
    personne
      ? { personne, lien: liens.find(({ personne_liee_id }) => personne_liee_id === personne.id) }
      : undefined;
  const responsable = avecLien(courants.findLast(({ parent }) => parent)?.parent);
  if (!responsable) return {};
  const { id } = responsable.personne;
  const autreResponsable = avecLien(
    courants
      .flatMap(({ contrat_parent }) => contrat_parent)
      .findLast(({ personne_id, personne }) => personne && personne_id !== id)?.personne,
  );
  const shown = [id, autreResponsable?.personne.id];
  const autreParent = avecLien(
    liens.findLast(
      ({ type, personne_liee }) =>
        parents.includes(type) && personne_liee && !shown.includes(personne_liee.id),
    )?.personne_liee,
  );
  return { responsable, autreResponsable, autreParent };
}
