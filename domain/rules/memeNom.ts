import { prenomNom } from './noms.ts';

type Personne = Parameters<typeof prenomNom>[0];

const noms = new Intl.Collator('fr', { sensitivity: 'base', ignorePunctuation: true });
/** However each of them was typed: "Marie-Ève Côté" is "marie eve cote". */
export const memeNom = (one: Personne, other: Personne): boolean =>
  noms.compare(prenomNom(one), prenomNom(other)) === 0;
