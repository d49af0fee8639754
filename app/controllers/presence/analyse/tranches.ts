import type { ChartConfiguration } from 'chart.js';
import type { Analyse, JourAnalyse, Regroupement, Tranche } from '#domain/rules/analysePresences';
import { archive, sommaire } from './options.ts';

const two = (n: number) => String(n).padStart(2, '0');
/** 545 gives "09:05". */
export const getTimeDisplayLabel = (minute: number): string =>
  `${two(Math.floor(minute / 60))}:${two(minute % 60)}`;

/** The slots between two, both included. */
export const tranchesEntre = (start: number, end: number, interval: number): number[] =>
  Array.from({ length: Math.floor((end - start) / 5) + 1 }, (_, i) => start + 5 * i).filter(
    (minute) => minute % interval === 0,
  );

export type Ratio = 'ok' | 'surplus' | 'manque';

export interface Vue {
  readonly mode: number;
  /** Shows the educators required in place of the children. */
  readonly isRequises: boolean;
  /** The educators that count: those declared by the office (0), or those who were there (1). */
  readonly sommaireRatio: number;
  /** Weeks that must have had the right number of educators. */
  readonly cible: number;
  /** `YYYY-MM-DDTHH:MM`: what lies before it is over. */
  readonly maintenant: string;
}

export const estEducatrices = ({ Id }: Pick<Regroupement, 'Id'>): boolean => Id === 'EDUC';

/** The cells tell how many educators are required, not who is there. */
export const montreRequises = (groupe: Pick<Regroupement, 'Id'>, vue: Vue): boolean =>
  vue.mode === sommaire && vue.isRequises && !estEducatrices(groupe);

export const nombreDe = (tranche: Tranche, groupe: Pick<Regroupement, 'Id'>, vue: Vue): number =>
  montreRequises(groupe, vue) ? tranche.Requise : tranche.Presence;

export const estPasse = (date: string, time: string, maintenant: string): boolean =>
  `${date.slice(0, 10)}T${time}` < maintenant;

/** Whether the educators were enough; nothing where it can't be told yet. */
export function ratioDe(
  tranche: Tranche,
  { Date: date }: Pick<JourAnalyse, 'Date'>,
  groupe: Pick<Regroupement, 'Id'>,
  vue: Vue,
): Ratio | null {
  if (vue.mode === archive) {
    const { NombreOk = 0, TropEducatrice = 0, ManqueEducatrice = 0 } = tranche;
    if (estEducatrices(groupe)) return 'surplus';
    if (NombreOk >= vue.cible) return 'ok';
    return TropEducatrice <= ManqueEducatrice ? 'manque' : 'surplus';
  }
  if (vue.mode !== sommaire || estEducatrices(groupe)) return null;
  if (!estPasse(date, tranche.TimeDesc, vue.maintenant)) return null;
  const present = vue.sommaireRatio === 1 ? tranche.EducatricePresence : tranche.EducatricePresenceBase;
  return comparer(present, tranche.Requise);
}

export const comparer = (present: number, requises: number): Ratio =>
  present === requises ? 'ok' : present < requises ? 'manque' : 'surplus';

export const ratios: Readonly<Record<Ratio, string>> = {
  ok: 'Ratio OK',
  surplus: 'Éducatrices en surplus',
  manque: 'Éducatrices manquantes',
};

const series = [
  ['Lundi', '#049ec2'],
  ['Mardi', '#4fbbd4'],
  ['Mercredi', '#c0e7f0'],
  ['Jeudi', '#46BFBD'],
  ['Vendredi', '#FDB45C'],
  ['Samedi', '#949FB1'],
  ['Dimanche', '#4D5360'],
] as const;

/** The children of each quarter of an hour, one line a weekday; null without a summary. */
export function graphique({ Regroupements, startMinutes, endMinutes }: Analyse): ChartConfiguration | null {
  const jours = Regroupements.find(({ Id }) => Id === 'S')?.Days;
  if (!jours?.length) return null;
  const datasets = series.map(([label, color], i) => ({
    label,
    data: (jours.find(({ Day }) => Day === i + 1)?.Times ?? [])
      .filter(({ Time }) => Time % 15 === 0)
      .map(({ Presence }) => Presence),
    borderColor: color,
    backgroundColor: color,
    pointRadius: 0,
    pointHitRadius: 8,
  }));
  return {
    type: 'line',
    data: { labels: tranchesEntre(startMinutes, endMinutes, 15).map(getTimeDisplayLabel), datasets },
    options: {
      plugins: { legend: { display: false } },
      scales: { y: { min: 0, suggestedMax: 100 } },
      interaction: { mode: 'index', intersect: false },
    },
  };
}
