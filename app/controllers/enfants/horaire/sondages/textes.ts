import type { Entity } from '#domain/entities/index';
import { writeDate } from '#kit/fields/write';

export type Sondage = Entity<'horaire_sondage'>;

/** Where a survey stands, as its list says it. */
export const libelleStatut = ({ statut }: Pick<Sondage, 'statut'>): string =>
  statut === 0 ? 'Préparation' : statut === 1 ? 'Envoyé' : 'Attente réponse';

export const jour = (date: Date | null, missing = ''): string => (date ? writeDate(date) : missing);
