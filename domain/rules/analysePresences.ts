/** One time slot of a day: who is there, and how many educators that takes. */
export interface Tranche {
  /** Minutes since midnight. */
  readonly Time: number;
  /** "07:15" */
  readonly TimeDesc: string;
  readonly Presence: number;
  readonly Requise: number;
  /** Educators by their attendance, */
  readonly EducatricePresence: number;
  /** and by what the office has declared. */
  readonly EducatricePresenceBase: number;
  /** Of the weeks that were compiled: so many had just the educators required, too many, too few. */
  readonly NombreOk?: number;
  readonly TropEducatrice?: number;
  readonly ManqueEducatrice?: number;
}

export interface JourAnalyse {
  /** Midnight. */
  readonly Date: string;
  /** From 1, Monday. */
  readonly Day: number;
  readonly DayDesc: string;
  readonly GroupeAge: number;
  readonly Times: readonly Tranche[];
}

export interface Regroupement {
  /** `S` all children, `EDUC` the educators, else a group or an age group. */
  readonly Id: string;
  readonly Description: string;
  readonly Order: number;
  readonly Days: readonly JourAnalyse[];
}

export interface Analyse {
  readonly Regroupements: readonly Regroupement[];
  readonly startMinutes: number;
  readonly endMinutes: number;
}

/** How attendance is counted into slots. */
export interface Comptage {
  /** Children count where their file says (0), or where their badge was read (1). */
  readonly modeInstallation: number;
  /** By the age group of the file (0), or by their age (1). */
  readonly modeGroupeAge: number;
  /** 5 or 15. */
  readonly intervalMinute: number;
  /** An arrival counts from the slot in which it falls (0), or from the next (1). */
  readonly debutRounding: number;
  /** A departure counts to the end of the slot in which it falls (0), or to its beginning (1). */
  readonly finRounding: number;
}

/** The slots that somebody fills, as minutes: the first, and the one after the last. */
export function tranchesDe(
  { debut, fin }: { readonly debut: number; readonly fin: number },
  { intervalMinute: step, debutRounding, finRounding }: Comptage,
): readonly [first: number, end: number] {
  const first = (debutRounding === 1 ? Math.ceil : Math.floor)(debut / step) * step;
  const end = (finRounding === 1 ? Math.floor : Math.ceil)(fin / step) * step;
  return [first, end];
}

/** How many educators so many children of each age take. */
export const educatricesRequises = (
  ages: readonly { readonly enfants: number; readonly ratio: number }[],
): number => ages.reduce((sum, { enfants, ratio }) => sum + Math.ceil(enfants / ratio), 0);
