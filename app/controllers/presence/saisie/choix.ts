import type { Etat } from '../jour/etat.ts';

/** What can be recorded of a person: one of the system codes, her departure, or that she is awaited again. */
export type Geste = 'P' | 'R' | 'A' | 'M' | 'V' | 'B' | 'D' | 'Attente';

export const textes: Readonly<Record<Geste, string>> = {
  P: 'Présent',
  R: 'Remplacement',
  A: 'Absent',
  M: 'Maladie',
  V: 'Vacances',
  B: 'Autobus',
  D: 'Départ',
  Attente: 'En attente',
};

type Situation = Pick<Etat, 'present' | 'absent' | 'attente' | 'isRemplacement'>;

/**
 * What the presence popup offers, the likeliest first. With `allowEdit`, arrivals and departures are recorded here; else
 * boards at the doors do it, and only day codes are left.
 */
export function choixOf(
  { present, absent, attente, isRemplacement }: Situation,
  codeActuel: string,
  { allowEdit, isSchool }: { readonly allowEdit: boolean; readonly isSchool: boolean },
): Geste[] {
  const isAway = !present && (absent || attente);
  const codes: Geste[] = isSchool ? ['A', 'M', 'V', 'B'] : ['A', 'M', 'V'];
  const others = codes.filter((geste) => geste !== codeActuel);
  // Who was said to be away by mistake is awaited again.
  const absences: Geste[] = absent ? [...others, 'Attente'] : others;
  const remplacement: Geste[] = isSchool ? [] : ['R'];
  if (allowEdit) {
    if (present) return ['D'];
    const arrivees: Geste[] = isRemplacement ? [...remplacement, 'P'] : ['P', ...remplacement];
    if (isAway) return [...arrivees, ...absences];
    return arrivees.slice(0, 1);
  }
  if (isAway) return absences;
  return isRemplacement ? ['P'] : remplacement;
}
