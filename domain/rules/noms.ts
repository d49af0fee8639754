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

/** "de Léa", "d'Élodie". */
export const de = (nom: string): string => (/^[aàâeéèêëiîïoôuùûœh]/i.test(nom) ? `d'${nom}` : `de ${nom}`);
