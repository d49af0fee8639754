import { plusDays } from '#domain/rules/cycle';
import { errorCode, type JourSemaine, type SemaineEnfant } from '#domain/rules/semaineEnfant';
import { nomPrenom } from '#domain/rules/noms';
import { writeDate } from '#kit/fields/write';
import { getMonday } from '../../../common/dates.ts';
import { type Drapeau, enTransfert, estPresence, transfere } from './validation.ts';

/** A child's week with the kinds of discrepancy that it belongs to. */
export interface Semaine extends SemaineEnfant {
  readonly nomcomplet: string;
  readonly absence: boolean;
  readonly planned: boolean;
  readonly unplanned: boolean;
  readonly plus10h: boolean;
  readonly apresFermeture: boolean;
  readonly drapeau: Drapeau | null;
}

export function preparer(semaine: SemaineEnfant): Semaine {
  const { ententes, totalNotGroup, totalNotInstallation, totalNotPlanned } = semaine;
  const absence = ententes.some(({ code_histo }) => !!code_histo && !estPresence(code_histo));
  const unplanned = totalNotGroup > 0 || totalNotInstallation > 0 || !!totalNotPlanned;
  return {
    ...semaine,
    nomcomplet: nomPrenom(semaine),
    absence,
    unplanned,
    planned: !absence && !unplanned,
    plus10h: semaine.total10h > 0,
    apresFermeture: semaine.totalApresFermeture > 0,
    drapeau: semaine.transfertInProgress ? enTransfert : semaine.transfert ? transfere : null,
  };
}

/** Whether anybody was expected or came on Saturday or Sunday. */
export const aFinDeSemaine = (semaines: readonly SemaineEnfant[]): boolean =>
  semaines.some(({ ententes }) => ententes.slice(5).some(({ code, code_histo }) => code || code_histo));

/** The discrepancies by which the week can be filtered, in the order of the buttons. */
export const filtres = [
  { id: 'all', court: 'Tous', label: 'Tous', icon: 'fa-users' },
  { id: 'planned', court: 'Prévu', label: 'Prévu', icon: 'fa-check' },
  { id: 'absence', court: 'Absence', label: 'Absence', icon: 'fa-user-slash', error: errorCode.absence },
  {
    id: 'plus10h',
    court: '+10h',
    label: 'Plus de 10h par jour',
    icon: 'fa-clock',
    error: errorCode.plus10h,
  },
  {
    id: 'apresFermeture',
    court: '+fermeture',
    label: 'Départ après la fermeture',
    icon: 'fa-door-closed',
    error: errorCode.apresFermeture,
  },
  {
    id: 'unplanned',
    court: 'Non-prévu',
    label: 'Non-prévu',
    icon: 'fa-circle-question',
    error: errorCode.nonPrevu,
  },
] as const;
export type Filtre = (typeof filtres)[number];

export const estDans = (semaine: Semaine, { id }: Filtre): boolean => id === 'all' || semaine[id];

/** Under a filter, the days that have nothing to do with it step back. */
export const estActif = (jour: JourSemaine, filtre: Filtre): boolean =>
  !('error' in filtre) || jour.errors.includes(filtre.error);

export interface JourAffiche {
  /** From 1, Monday. */
  readonly id: number;
  readonly date: string;
  /** "lun. le 04" */
  readonly desc: string;
  /** "lun. 2027-01-04": on a saved file no week stands beside the columns. */
  readonly titre: string;
}

const weekday = new Intl.DateTimeFormat('fr-CA', { weekday: 'short' });

/** The days of a week that are over: only these can be gone through. */
export function joursPasses(lundi: Date, aujourdhui: string, weekend: boolean): JourAffiche[] {
  return joursDe(lundi).filter(({ id, date }) => date < aujourdhui && (weekend || id <= 5));
}

export function joursDe(lundi: Date): JourAffiche[] {
  return Array.from({ length: 7 }, (_, i) => {
    const day = plusDays(lundi, i);
    const [date, jour] = [writeDate(day), weekday.format(day)];
    return { id: i + 1, date, desc: `${jour} le ${date.slice(8)}`, titre: `${jour} ${date}` };
  });
}

export function semaineDe(date: Date): { readonly debut: Date; readonly fin: Date; readonly desc: string } {
  const lundi = getMonday(date);
  const [year, month, day] = [lundi.getFullYear(), lundi.getMonth(), lundi.getDate()];
  const [debut, fin] = [new Date(year, month, day), new Date(year, month, day + 6)];
  return { debut, fin, desc: `${writeDate(debut)} au ${writeDate(fin)}` };
}

export interface Occupation {
  /** Average number of children a day: planned, present, and 80 % of the planned ones. */
  readonly total: number;
  readonly presence: number;
  readonly cible: number;
}

/** Null when nothing can be compared. Days that are still to come count on neither side. */
export function occupationDe(
  semaines: readonly SemaineEnfant[],
  installationId: number | null,
  jours: readonly JourAffiche[],
): Occupation | null {
  const ids = new Set(jours.map(({ date }) => date));
  const entries = semaines
    .flatMap(({ ententes }) => ententes)
    .filter(({ date, installation_id }) => installation_id === installationId && ids.has(date.slice(0, 10)));
  const average = (test: (jour: JourSemaine) => boolean) =>
    Math.round(entries.filter(test).length / jours.length);
  const total = average(({ code }) => code === 'P');
  if (!total) return null;
  return {
    total,
    presence: average(({ code_histo }) => code_histo === 'P'),
    cible: Math.round((total * 80) / 100),
  };
}
