import { codeJour } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import type { CodeEntente } from '#domain/rules/ententes';
import { daysBetween } from '#domain/rules/cycle';
import { nomPrenom } from '#domain/rules/noms';
import { writeDate } from '#kit/fields/write';
import { capitalized } from '#kit/text/capitalized';
import { shortNames } from '../../../common/names.ts';

/** A child as the schedule's server lists her. */
export type Enfant = Pick<Entity<'personne'>, 'nom' | 'prenom' | 'statut' | 'mf_id' | 'bc_id'> & {
  readonly id: string;
};

/** A day of an agreement; the code is empty when the child is not expected. */
export interface EntenteDatee {
  readonly date: string;
  readonly code: CodeEntente | '';
  readonly mf_id: string | null;
  readonly installation_id: number | null;
}

/** What differs from the agreement on a day. */
export type Exception = Pick<
  Entity<'horaire'>,
  | 'id'
  | 'personne_id'
  | 'start_time'
  | 'horairecode_id'
  | 'mf_id'
  | 'installation_id'
  | 'description'
  | 'note_employe'
> & { readonly milieu_familial?: { readonly nom: string | null } | null };

interface Code {
  readonly id: number | null;
  readonly code: string | null;
}

export interface Entente<E extends Exception = Exception> extends EntenteDatee {
  readonly horaires: readonly E[];
  /** Of the exception; none on a day as agreed. */
  readonly horairecode: Code | null;
  /** What the day shows: the letter of the exception, else that of the agreement. */
  readonly lettre: string;
  readonly groupe: string | null;
  /** Only when it is another one than that of the screen. */
  readonly installation: string | null;
  readonly noteCPE: string;
  readonly noteParent: string;
}

export interface Jour<E extends Exception = Exception> {
  /** `YYYY-MM-DD` */
  readonly date: string;
  /** "Lun. le 04" */
  readonly desc: string;
  readonly ententes: readonly Entente<E>[];
}

export interface EnTete {
  readonly date: string;
  /** "Lun." */
  readonly dayDesc: string;
  /** "04" */
  readonly dayNumber: string;
}

/** A child of the schedule with her days. */
export interface LigneEnfant<E extends Exception = Exception> extends Enfant {
  readonly nomcomplet: string;
  /** Short enough for a column. */
  readonly nomCourt: string;
  readonly initial: string;
  /** Her photo and colour, for those whose file is in the cache. */
  readonly personne: object | null;
  readonly groupes: readonly { readonly id: string; readonly nom: string }[];
  readonly jours: readonly Jour<E>[];
}

/** First and last day, as `YYYY-MM-DD`. */
export interface Plage {
  readonly debut: string;
  readonly fin: string;
}

/** Names by key. */
type Noms<K> = ReadonlyMap<K | null, string | null>;

/** Midnight of a day that is written `YYYY-MM-DD`. */
export const midnight = (date: string): Date => new Date(`${date.slice(0, 10)}T00:00`);

const weekday = new Intl.DateTimeFormat('fr-CA', { weekday: 'short' });

/** The headings of the days from one to another, both included. */
export function enTetes({ debut, fin }: Plage): readonly EnTete[] {
  return daysBetween(midnight(debut), midnight(fin)).map((day) => {
    const date = writeDate(day);
    return { date, dayDesc: capitalized(weekday.format(day)), dayNumber: date.slice(8) };
  });
}

/** The children in the order of the server, with their days as the agreements have them. */
export function lignesPrevues({
  plage,
  enfants,
  ententes,
  groupes,
  installations,
  installationId,
  personneOf = () => null,
}: {
  readonly plage: Plage;
  readonly enfants: readonly Enfant[];
  readonly ententes: readonly { readonly personne_id: string; readonly ententes: readonly EntenteDatee[] }[];
  readonly groupes: Noms<string>;
  readonly installations: Noms<number>;
  readonly installationId: number | null;
  readonly personneOf?: (id: string) => object | null;
}): readonly LigneEnfant<never>[] {
  const dates = enTetes(plage);
  const parEnfant = new Map(ententes.map((one) => [one.personne_id, one.ententes]));
  return enfants.map(({ id, nom, prenom, statut, mf_id, bc_id }) => {
    const siennes = parEnfant.get(id) ?? [];
    const parJour = Map.groupBy(siennes, ({ date }) => date.slice(0, 10));
    const { nomComplet, initial } = shortNames({ nom, prenom });
    const nomcomplet = nomPrenom({ nom, prenom });
    return {
      id,
      nom,
      prenom,
      statut,
      mf_id,
      bc_id,
      nomcomplet,
      nomCourt: nomComplet || nomcomplet,
      initial,
      personne: personneOf(id),
      groupes: [...new Set(siennes.map((entente) => entente.mf_id))].flatMap((groupe) => {
        const name = groupes.get(groupe);
        return groupe && name ? [{ id: groupe, nom: name }] : [];
      }),
      jours: dates.map(({ date, dayDesc, dayNumber: number }) => ({
        date,
        desc: `${dayDesc} le ${number}`,
        ententes: (parJour.get(date) ?? []).map((entente): Entente<never> => ({
          date,
          code: entente.code,
          mf_id: entente.mf_id,
          installation_id: entente.installation_id,
          horaires: [],
          horairecode: null,
          lettre: entente.code,
          groupe: groupes.get(entente.mf_id) ?? null,
          installation:
            entente.installation_id === installationId
              ? null
              : (installations.get(entente.installation_id) ?? null),
          noteCPE: '',
          noteParent: '',
        })),
      })),
    };
  });
}

/** The same with what is different. Whose days are all as agreed stays the same record, so that views know it again. */
export function getCalendarData<E extends Exception>(
  lignes: readonly LigneEnfant<never>[],
  exceptions: readonly E[],
  codes: readonly Code[],
): readonly LigneEnfant<E>[] {
  const codeOf = new Map(codes.map((code) => [code.id, code]));
  const parEnfant = Map.groupBy(exceptions, ({ personne_id }) => personne_id);
  return lignes.map((ligne): LigneEnfant<E> => {
    const siennes = parEnfant.get(ligne.id);
    if (!siennes) return ligne;
    const parJour = Map.groupBy(siennes, ({ start_time }) => start_time && writeDate(start_time));
    const jours = ligne.jours.map((jour): Jour<E> => {
      const autres = parJour.get(jour.date);
      if (!autres) return jour;
      const horaires = repartir(jour.ententes, autres);
      const ententes = jour.ententes.map((entente, k): Entente<E> => {
        const own = horaires[k]!;
        const horairecode = codeOf.get(own[0]?.horairecode_id ?? null) ?? null;
        return {
          ...entente,
          horaires: own,
          horairecode,
          lettre: horairecode?.code ?? entente.code,
          groupe: groupeChoisi(entente, own[0])?.nom ?? entente.groupe,
          noteCPE: own.at(-1)?.description ?? '',
          noteParent: own.at(-1)?.note_employe ?? '',
        };
      });
      return { ...jour, ententes };
    });
    const choisis = jours
      .flatMap(({ ententes }) => ententes)
      .flatMap((entente) => groupeChoisi(entente, entente.horaires[0]) ?? []);
    const groupes = new Map([...ligne.groupes, ...choisis].map((groupe) => [groupe.id, groupe]));
    return { ...ligne, groupes: [...groupes.values()], jours };
  });
}

/** On a day on which no agreement expects the child, whoever plans her says to which group she comes. */
function groupeChoisi(entente: EntenteDatee, exception: Exception | undefined) {
  const { horairecode_id, mf_id, milieu_familial } = exception ?? {};
  const nom = milieu_familial?.nom;
  const vient = horairecode_id === codeJour.remplacement || horairecode_id === codeJour.confirme;
  return vient && !entente.code && mf_id && nom && mf_id !== entente.mf_id ? { id: mf_id, nom } : null;
}

/**
 * On a day with several agreements each has the exception of its own group and place; one that has none follows the
 * first, which holds for the whole day.
 */
function repartir<E extends Exception>(
  ententes: readonly EntenteDatee[],
  exceptions: readonly E[],
): readonly (readonly E[])[] {
  if (ententes.length < 2 || exceptions.length < 2) return ententes.map(() => exceptions);
  const left = [...exceptions];
  const take = (fits: (exception: E) => boolean) => {
    const at = left.findIndex(fits);
    return at < 0 ? [] : left.splice(at, 1);
  };
  const siennes = ententes.map(({ mf_id, installation_id }) =>
    take((exception) => exception.mf_id === mf_id && exception.installation_id === installation_id),
  );
  return siennes
    .map((own) => (own.length ? own : take(() => true)))
    .map((own) => (own.length ? own : exceptions.slice(0, 1)));
}
