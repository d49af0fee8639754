import type { Entity } from '#domain/entities/index';
import { type Couleurs, couleursDe } from '../service/couleurs.ts';

/** How far one employee's timesheet of a pay period is, as the server sums it up. Durations are texts to show. */
export interface Sommaire {
  readonly personneId: string;
  /** Submitted. */
  readonly locked: boolean;
  readonly approuve: boolean;
  /** Official rows, and the employee's own. */
  readonly hasFt: boolean;
  readonly hasFtEmpl: boolean;
  readonly hasHoraire: boolean;
  readonly hasNote: boolean;
  readonly hasNoteEmpl: boolean;
  readonly duree: string | null;
  readonly dureeEmpl: string | null;
  readonly dureeHoraire: string | null;
  readonly dureePuces: string | null;
  readonly codes: readonly number[];
  readonly codesEmpl: readonly number[];
  readonly codesHoraire: readonly number[];
  readonly asPlanned: boolean;
  /** Payroll has it. */
  readonly transfert: boolean;
}
/** Empty for an employee of whom the server says nothing. */
export type Stats = Partial<Sommaire>;

const aApprouver = ({ locked, approuve, hasHoraire, hasFtEmpl, hasFt }: Stats): boolean =>
  !!locked && !approuve && !(hasHoraire && !hasFtEmpl) && !(!hasHoraire && !hasFt && !hasFtEmpl);
const nonDebutee = ({ hasFtEmpl, approuve }: Stats): boolean => !hasFtEmpl && !approuve;

/** What the list can be limited to. `total` names the counter that is kept beside the choice. */
export const filtres = [
  {
    id: 'all',
    total: 'total_all',
    label: 'Toutes',
    phrase: 'Toutes les feuilles de temps',
    passes: () => true,
  },
  {
    id: 'all_approved',
    total: 'total_all_approved',
    label: 'Approuvées',
    phrase: 'Toutes les feuilles de temps approuvées',
    passes: ({ approuve }: Stats) => !!approuve,
  },
  {
    id: 'to_approved',
    total: 'total_to_approved',
    label: 'À approuver',
    phrase: 'Toutes les feuilles de temps à approuver',
    passes: aApprouver,
  },
  {
    id: 'approved_auto',
    total: 'total_approved_auto',
    label: 'À approuver automatiquement',
    phrase: 'Feuilles de temps à approuver automatiquement',
    passes: ({ locked, approuve, asPlanned }: Stats) => !!locked && !approuve && !!asPlanned,
  },
  {
    id: 'approved_manual',
    total: 'total_approved_manual',
    label: 'À approuver avec vérifications',
    phrase: 'Feuilles de temps à approuver avec vérifications',
    passes: ({ locked, approuve, asPlanned }: Stats) => !!locked && !approuve && !asPlanned,
  },
  {
    id: 'not_completed_empl',
    total: 'total_not_completed_empl',
    label: "Non-soumises par l'employé",
    phrase: "Feuilles de temps non-soumises par l'employé",
    passes: ({ hasFtEmpl, locked, approuve }: Stats) => !!hasFtEmpl && !locked && !approuve,
  },
  {
    id: 'not_started_empl',
    total: 'total_not_started_empl',
    label: "Non-débutées par l'employé",
    phrase: "Feuilles de temps non-débutées par l'employé",
    passes: nonDebutee,
  },
] as const;
export type FiltreId = (typeof filtres)[number]['id'];

/** Of the approved timesheets, those that payroll lacks, or has. */
export const filtresExport = [
  { id: 1, label: 'Feuilles de temps non-exportées', transfert: false },
  { id: 2, label: 'Feuilles de temps exportées', transfert: true },
] as const;
export type FiltreExport = (typeof filtresExport)[number];

export function ftFilterRow(stats: Stats, filtre: FiltreId, filtreExport: FiltreExport): boolean {
  const passes = filtres.find(({ id }) => id === filtre)!.passes(stats);
  return passes && (filtre !== 'all_approved' || !!stats.transfert === filtreExport.transfert);
}

/** How many timesheets each choice shows; who has no summary counts nowhere. */
export const compter = (sommaires: readonly Sommaire[]): Readonly<Record<FiltreId, number>> =>
  Object.fromEntries(filtres.map(({ id, passes }) => [id, sommaires.filter(passes).length])) as Record<
    FiltreId,
    number
  >;

/** One word for the state, to sort and to export by. */
export function statutDe(stats: Stats): string {
  if (!stats.personneId) return '';
  if (stats.approuve) return `Approuvée${stats.transfert ? '(Exportée)' : ''}`;
  if (nonDebutee(stats)) return 'Non-débutée';
  return stats.locked ? 'À approuver' : 'Non-soumise';
}

interface Insigne {
  readonly texte: string;
  readonly genre: 'approuvee' | 'aApprouver' | 'nonSoumise' | 'nonDebutee';
}

/** The badges of a state: one, or "À approuver" with "Non-débutée" where only the manager has rows. */
export function insignesDe(stats: Stats): Insigne[] {
  const { approuve, transfert, hasFtEmpl, locked } = stats;
  const badges: [boolean, Insigne][] = [
    [!!approuve, { texte: `Approuvée${transfert ? ' (Exportée)' : ''}`, genre: 'approuvee' }],
    [aApprouver(stats), { texte: 'À approuver', genre: 'aApprouver' }],
    [!!hasFtEmpl && !locked && !approuve, { texte: 'Non-soumise', genre: 'nonSoumise' }],
    [nonDebutee(stats), { texte: 'Non-débutée', genre: 'nonDebutee' }],
  ];
  return badges.filter(([shown]) => shown).map(([, badge]) => badge);
}

type Code = Pick<Entity<'horairecode'>, 'id' | 'code' | 'color' | 'font_color'>;
interface InsigneCode extends Couleurs {
  readonly id: number;
  readonly code: string;
}

/** Codes as the list shows them, in the order of their letters. */
export const insignesDeCodes = (codes: readonly Code[]): InsigneCode[] =>
  codes
    .map((code) => ({ id: code.id!, code: code.code ?? '', ...couleursDe(code) }))
    .sort((a, b) => (a.code < b.code ? -1 : a.code > b.code ? 1 : 0));

export const codesDe = (ids: readonly number[] = [], codes: readonly InsigneCode[]): InsigneCode[] =>
  codes.filter(({ id }) => ids.includes(id));

const avecCodes = (duree: string | null | undefined, codes: readonly InsigneCode[]): string =>
  `${duree ?? ''} ${codes.map(({ code }) => code).join(' ,')}`;

/** What the hours and the schedule read like in exports and searches. */
export function textesDe(stats: Stats, codes: readonly InsigneCode[]) {
  const { hasFt, hasFtEmpl, hasHoraire, hasNote, hasNoteEmpl } = stats;
  const horaires = hasHoraire ? avecCodes(stats.dureeHoraire, codesDe(stats.codesHoraire, codes)) : '';
  const heures = hasFt
    ? avecCodes(stats.duree, codesDe(stats.codes, codes))
    : hasFtEmpl
      ? avecCodes(stats.dureeEmpl, codesDe(stats.codesEmpl, codes))
      : '';
  return { horaires, sommaireHeures: `${heures}${hasNote || hasNoteEmpl ? ' Notes' : ''}`.trim() };
}
