interface Nomme {
  readonly prenom?: string | null;
  readonly nom?: string | null;
}

/** As lists and papers name people: "Gagnon Annie"; nothing for somebody unknown. */
export const nomPrenom = (personne: Nomme | null | undefined): string =>
  [personne?.nom, personne?.prenom].filter(Boolean).join(' ');

/** As one speaks of somebody: "Annie Gagnon". */
export const prenomNom = (personne: Nomme | null | undefined): string =>
  [personne?.prenom, personne?.nom].filter(Boolean).join(' ');

const noms = new Intl.Collator('fr', { sensitivity: 'base', ignorePunctuation: true });
/** However each of them was typed: "Marie-Ève Côté" is "marie eve cote". */
export const memeNom = (one: Nomme | null | undefined, other: Nomme | null | undefined): boolean =>
  noms.compare(prenomNom(one), prenomNom(other)) === 0;

/** "de Léa", "d'Élodie". */
export const de = (nom: string): string => (/^[aàâeéèêëiîïoôuùûœh]/i.test(nom) ? `d'${nom}` : `de ${nom}`);
