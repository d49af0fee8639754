import type { Entity } from '#domain/entities/index';
import { writeDate } from '#kit/fields/write';

export type Demande = Entity<'demande_employe'>;

/** Where a request stands, by `statut`. */
export const statut = { recue: 0, traitement: 1, accepte: 2, refuse: 3 } as const;
/** By `etat`. */
export const etatDemande = { supprimer: -1, actif: 1, archiver: 2 } as const;

/** What the list may show. */
export const filtres = [
  { value: 1, text: 'En cours', statuts: [statut.recue, statut.traitement], etat: etatDemande.actif },
  { value: 2, text: 'Terminée', statuts: [statut.accepte, statut.refuse], etat: etatDemande.actif },
  { value: 3, text: 'Archivée', statuts: [statut.accepte, statut.refuse], etat: etatDemande.archiver },
] as const;

/** "2026-07-06, 2026-07-07" */
export const datesOf = ({ demande_employe_date }: Demande): string =>
  demande_employe_date
    .flatMap(({ date }) => (date ? writeDate(date) : []))
    .sort()
    .join(', ');

export const isComplete = (demande: Demande): boolean =>
  !!demande.demande_employe_type_id && !!demande.personne_id && demande.demande_employe_date.length > 0;
