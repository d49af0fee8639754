import { codeJour } from '#domain/entities/codes';
import { writeDate } from '#kit/fields/write';
import { color } from '../../../../common/texts.ts';
import type { JourEnfantCalc } from '../../../../services/repositories/horaires.ts';

/** What a month of a child's days is drawn from. */
export interface DonneesCalendrier {
  readonly year: number;
  /** From 0. */
  readonly month: number;
  readonly now: Date;
  /** The days as the server computes them. */
  readonly jours: readonly Pick<JourEnfantCalc, 'dateVariable' | 'entente' | 'horaires'>[];
  /** The child's own schedule rows in the cache stand on these days, as `YYYY-MM-DD`. */
  readonly exceptions: ReadonlySet<string>;
  readonly isPresentToday: boolean;
  readonly estSonde: (date: Date) => boolean;
}

export interface JourCalendrier {
  readonly date: Date;
  /** `YYYY-MM-DD` */
  readonly jour: string;
  /** Outside the month: an empty place. */
  readonly secondary: boolean;
  readonly past: boolean;
  readonly isAujourdhui: boolean;
  /** Something else than the agreement holds on this day. */
  readonly exception: boolean;
  readonly sondage: boolean;
  /** Of the schedule, where it differs from the agreement. */
  readonly codeId: number | null;
  /** The name of a holiday. */
  readonly ferie: string;
  readonly noteCPE: string;
  readonly noteParent: string;
  readonly look: {
    readonly background?: string;
    readonly color?: string;
    readonly isAttendu?: boolean;
  };
}

/** The ground of a day that a survey asks about. */
export const sondageGround = '#ECF0F1';

/** Six weeks, from the Monday on or before the first of the month. */
export function joursDuMois(donnees: DonneesCalendrier): readonly JourCalendrier[] {
  const { year, month, now } = donnees;
  const before = (new Date(year, month, 1).getDay() + 6) % 7;
  const today = writeDate(now);
  const calcules = Map.groupBy(donnees.jours, ({ dateVariable }) => dateVariable);
  return Array.from({ length: 42 }, (_, i): JourCalendrier => {
    const date = new Date(year, month, 1 - before + i);
    const jour = writeDate(date);
    const entries = calcules.get(jour) ?? [];
    const horaires = entries.flatMap((entry) => entry.horaires);
    // A holiday of the house is no row of the child.
    const own = horaires.filter(({ id }) => id !== null);
    const ferie = horaires.find(({ horairecode_id }) => horairecode_id === codeJour.ferie);
    const sondage = donnees.estSonde(date);
    const isAujourdhui = jour === today;
    // Notes stay behind as a day of presence, which can be planned anew.
    const isTakenBack =
      !!own.length && own.every(({ horairecode_id }) => horairecode_id === codeJour.presence);
    const first = isTakenBack && !ferie ? undefined : horaires[0];
    const look = first
      ? {
          background: first.horairecode_color ? color(first.horairecode_color) : undefined,
          color: first.horairecode_font_color ? color(first.horairecode_font_color) : undefined,
        }
      : {
          background: sondage && entries.length ? sondageGround : undefined,
          isAttendu: entries.some(({ entente }) => entente.has_entente),
        };
    return {
      date,
      jour,
      secondary: date.getMonth() !== month,
      past: jour < today,
      isAujourdhui,
      exception: (donnees.exceptions.has(jour) && !isTakenBack) || (isAujourdhui && donnees.isPresentToday),
      sondage,
      codeId: first?.horairecode_id ?? null,
      ferie: ferie ? ferie.description || 'Jour Férié' : '',
      noteCPE: last(own, 'description') || '',
      noteParent: last(own, 'note_employe') || '',
      look,
    };
  });
}

const last = (
  horaires: JourEnfantCalc['horaires'],
  field: 'description' | 'note_employe',
): string | null | undefined => horaires.findLast((horaire) => horaire[field])?.[field];

/** The codes that can be given to a day here, with the words of the file's history. */
const codesOfferts = [
  { id: codeJour.absence, letter: 'A', text: 'Absence', ground: '#6C1685', ink: '#FFFFFF' },
  { id: codeJour.maladie, letter: 'M', text: 'Maladie', ground: '#9A0707', ink: '#FFFFFF' },
  { id: codeJour.vacances, letter: 'V', text: 'Vacances', ground: '#FFD501', ink: '#000000' },
  { id: codeJour.confirme, letter: 'C', text: 'Présence confirmée', ground: '#C1EF86', ink: '#000000' },
] as const;
export type CodeOffert = (typeof codesOfferts)[number];

/** On a day to come that has no code yet. Nobody plans to be ill: a survey doesn't ask. */
export const codesDuJour = ({ past, ferie, exception, sondage }: JourCalendrier): readonly CodeOffert[] =>
  past || ferie || exception ? [] : codesOfferts.filter(({ id }) => id !== codeJour.maladie || !sondage);
