import type { Candidat } from '../../../services/repositories/liste_rappel.ts';

/** The outcomes of a call, by number. */
export const issues = [
  { genre: 'accepte', texte: 'Accepté' },
  { genre: 'refuse', texte: 'Refusé' },
  { genre: 'non-rejoint', texte: 'Non-rejoint' },
] as const;

/** What the newest call to a candidate gave: about this shift, else about another one of the day. */
const issueDe = ({ appel, appel_today }: Pick<Candidat, 'appel' | 'appel_today'>) =>
  issues[(appel ?? appel_today)?.statut ?? -1];

export const genreDe = (candidat: Candidat): string => issueDe(candidat)?.genre ?? '';
