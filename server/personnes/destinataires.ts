import type { Row } from '#domain/entities/index';
import { digits } from '#kit/fields/write';

type Personne = Row<'personne'>;

/**
 * The boxes "SMS" and "Envoi de courriel" of somebody's file: unticked, she gets nothing that goes to many. What she has to
 * sign, letters about her account and answers to her own requests come in any case. Untouched, they count as ticked.
 */
export const accepte = (way: 'sms_actif' | 'email_actif') => (personne: Personne) => personne[way] !== 0;

const each =
  (placeOf: (personne: Personne) => string) =>
  (personnes: readonly Personne[]): ReadonlyMap<string, Personne> => {
    const places = new Map(personnes.map((personne) => [placeOf(personne), personne]));
    places.delete('');
    return places;
  };

/** Parents who share a phone get one message, however its number is written. Who has none is left out. */
export const byPhone = each(({ telephone3 }) => digits(telephone3).replace(/^1/, ''));

/** Where e-mails reach somebody: an employee may have an address at work alone. */
export const courrielDe = ({ usager, email_work }: Personne): string =>
  usager?.trim() || email_work?.trim() || '';

/** Parents who share an address get one e-mail. Who has none is left out. */
export const byAddress = each((personne) => courrielDe(personne).toLowerCase());
