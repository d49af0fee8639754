import type { Entity } from '#domain/entities/index';
import { plusDays } from '#domain/rules/cycle';
import type { CodeEntente } from '#domain/rules/ententes';
import { writeDate } from '#kit/fields/write';
import { fold } from '#kit/text/fold';
import { type EnTete, type Plage, enTetes, midnight } from '../horaire/calendrier.ts';

export interface EnfantEcole {
  readonly id: string;
  readonly nom: string | null;
  readonly prenom: string | null;
  readonly couleur_photo: string | null;
  readonly bc_id: number | null;
  readonly mf_id: string | null;
}

/** One of the day's services, as the agreement has it. */
export interface EntenteEcole {
  readonly date: string;
  readonly service_id: number | null;
  readonly service_nom: string | null;
  readonly code: CodeEntente | '';
}

type Exception = Pick<
  Entity<'horaire'>,
  'personne_id' | 'service_id' | 'start_time' | 'horairecode_id' | 'description' | 'note_employe'
>;

export interface ServiceDuJour<E extends Exception = Exception> extends EntenteEcole {
  readonly horaires: readonly E[];
  readonly noteCPE: string;
  readonly noteParent: string;
}

export interface JourEcole<E extends Exception = Exception> {
  /** `YYYY-MM-DD` */
  readonly date: string;
  readonly ententes: readonly ServiceDuJour<E>[];
}

export interface LigneEcole<E extends Exception = Exception> {
  readonly enfant: EnfantEcole;
  readonly jours: readonly JourEcole<E>[];
}

/** The day itself, or its week from Sunday to Saturday. */
export function plageOf(date: Date, oneDayMode: boolean): Plage {
  const at = (offset: number) => writeDate(plusDays(date, offset));
  return oneDayMode
    ? { debut: at(0), fin: at(0) }
    : { debut: at(-date.getDay()), fin: at(6 - date.getDay()) };
}

/** School stays closed on weekends. */
export const joursEcole = (plage: Plage): readonly EnTete[] =>
  enTetes(plage).filter(({ date }) => ![0, 6].includes(midnight(date).getDay()));

/** Every child with the services of her days; what differs from the agreement belongs to one service. */
export function lignesDe<E extends Exception>({
  jours,
  enfants,
  ententes,
  exceptions,
}: {
  readonly jours: readonly EnTete[];
  readonly enfants: readonly EnfantEcole[];
  readonly ententes: readonly { readonly personne_id: string; readonly ententes: readonly EntenteEcole[] }[];
  readonly exceptions: readonly E[];
}): readonly LigneEcole<E>[] {
  const prevues = new Map(ententes.map((one) => [one.personne_id, one.ententes]));
  const keyOf = (personne: string | null, date: string, service: number | null) =>
    `${personne} ${date} ${service}`;
  const autres = Map.groupBy(exceptions, ({ personne_id, start_time, service_id }) =>
    keyOf(personne_id, start_time ? writeDate(start_time) : '', service_id),
  );
  return enfants.map((enfant) => ({
    enfant,
    jours: jours.map(({ date }) => ({
      date,
      ententes: (prevues.get(enfant.id) ?? [])
        .filter((entente) => entente.date.slice(0, 10) === date)
        .map((entente) => {
          const horaires = autres.get(keyOf(enfant.id, date, entente.service_id)) ?? [];
          const last = horaires.at(-1);
          return {
            ...entente,
            horaires,
            noteCPE: last?.description ?? '',
            noteParent: last?.note_employe ?? '',
          };
        }),
    })),
  }));
}

type Nomme = Pick<EnfantEcole, 'id' | 'nom' | 'prenom'>;

/** Names in the order that the user has chosen, for the eye and for sorting. */
export function nommer<P extends Nomme>(personnes: readonly P[], prenomFirst: boolean) {
  return personnes
    .map((personne) => {
      const names = [personne.nom ?? '', personne.prenom ?? ''];
      if (prenomFirst) names.reverse();
      return {
        personne,
        nomcomplet: names.join(' ').trim(),
        order: `${fold(names.join(' '))}${personne.id}`,
      };
    })
    .sort((a, b) => (a.order < b.order ? -1 : 1));
}
