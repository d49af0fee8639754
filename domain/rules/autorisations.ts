import { dayNumber, type Moment } from './cycle.ts';

interface Autorisation {
  readonly revocated: boolean | null;
  readonly signature: string | null;
  readonly autorisation_debut: Moment | null;
  readonly autorisation_fin: Moment | null;
}

type StatutAutorisation = 'Révoquée' | 'Sans signature' | 'Autorisée' | 'Échu' | 'Non effectif' | '';

/**
 * Whether a drug may be given today. Its first and last day count; without a last day it ends when the child leaves. What
 * begins after a departure is for a child who is back.
 */
export function statutOf(
  { revocated, signature, autorisation_debut, autorisation_fin }: Autorisation,
  depart: Moment | null,
  today: Moment,
): StatutAutorisation {
  if (revocated) return 'Révoquée';
  if (!signature) return 'Sans signature';
  const now = dayNumber(today);
  const isBack = !!depart && !!autorisation_debut && dayNumber(depart) < dayNumber(autorisation_debut);
  const end = autorisation_fin ?? (isBack ? null : depart);
  const hasEnded = !!end && now > dayNumber(end);
  const hasBegun = !!autorisation_debut && now >= dayNumber(autorisation_debut);
  if (hasBegun) return hasEnded ? 'Échu' : 'Autorisée';
  return hasEnded ? '' : 'Non effectif';
}
