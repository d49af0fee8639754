import type { Row } from '#domain/entities/index';

type Nomme = Partial<Pick<Row<'personne'>, 'nom' | 'prenom'>>;

/** As lists and papers name people: "Gagnon Annie". */
export const nomPrenom = ({ nom, prenom }: Nomme): string => [nom, prenom].filter(Boolean).join(' ');

/** As one speaks of somebody: "Annie Gagnon"; nothing for somebody unknown. */
export const prenomNom = (personne: Nomme | undefined): string =>
  [personne?.prenom, personne?.nom].filter(Boolean).join(' ');
