import { typeCode } from '../entities/codes.ts';
import { dayNumber, daysBetween, type Moment, weekOfCycle } from './cycle.ts';

interface JourModele {
  /** Week of the cycle, from 1. */
  readonly semaine: number | null;
  /** From 0, Sunday. */
  readonly jour: number | null;
  /** Set on a row that hangs under another one and is no shift of its own. */
  readonly horaire_base_modele_id: number | null;
}
interface Modele {
  /** Days, whole weeks. */
  readonly cycle_horaire: number | null;
}

const joursAt = <J extends JourModele>(
  { cycle_horaire }: Modele,
  jours: readonly J[],
  { debut, date, firstDay }: { readonly debut: Moment; readonly date: Date; readonly firstDay: 0 | 1 },
): J[] => {
  const semaine = weekOfCycle(debut, date, Math.floor((cycle_horaire ?? 0) / 7), firstDay);
  return jours.filter(
    (jour) =>
      semaine && jour.semaine === semaine && jour.jour === date.getDay() && !jour.horaire_base_modele_id,
  );
};

/** The shift that a model gives its employee on a date; its cycle begins in the week of the period's start, `debut`. */
export function quartDuModele<J extends JourModele>(
  modele: Modele & {
    readonly date_debut_horaire: Moment | null;
    readonly date_fin_horaire: Moment | null;
  },
  jours: readonly J[],
  { debut, date }: { readonly debut: Moment; readonly date: Date },
): J | null {
  const { date_debut_horaire: first, date_fin_horaire: last } = modele;
  const day = dayNumber(date);
  if ((first && day < dayNumber(first)) || (last && day > dayNumber(last))) return null;
  return joursAt(modele, jours, { debut, date, firstDay: 0 }).at(-1) ?? null;
}

/** The employees' own code for a day on which the house is closed, where it has one: 242 is the children's. */
export const codeFerie = <C extends { readonly type: number | null; readonly description: string | null }>(
  codes: readonly C[],
): C | undefined =>
  codes.find(
    ({ type, description }) =>
      (type === typeCode.travail || type === typeCode.absence) && /^férié$/i.test(description?.trim() ?? ''),
  );

interface Couleurs {
  readonly color: string | null;
  readonly font_color: string | null;
}
export interface JourPlanifie extends JourModele {
  readonly installation_id: number | null;
  readonly debut: Moment | null;
  readonly fin: Moment | null;
  readonly horairecode: Couleurs | null;
}
interface ModelePlanifie<J> extends Modele {
  readonly horaire_base_modele: readonly J[];
}
interface Periode<M> {
  readonly date_debut: Moment | null;
  readonly date_fin_periode: Moment | null;
  readonly horaire_base: readonly M[];
}

/** A day of a model; without a model day it only keeps the place of a day without work. */
interface QuartPlanifie<J> {
  readonly date: Date;
  readonly start_time?: Date;
  readonly end_time?: Date;
  readonly backgroundColor?: string;
  readonly color?: string;
  readonly horaire_base_modele?: J;
}

/** What the models of some periods plan in an installation, model by model, with a place for every day of the range. */
export function expandPeriodes<J extends JourPlanifie, M extends ModelePlanifie<J>>(
  periodes: readonly Periode<M>[],
  range: { readonly start: Date; readonly end: Date; readonly installation_id: number | null },
): { readonly horaire_base: M; readonly horaires: readonly QuartPlanifie<J>[] }[] {
  const planned = new Map<M, QuartPlanifie<J>[]>();
  for (const { date_debut, date_fin_periode, horaire_base } of periodes) {
    if (!date_debut) continue;
    const days = daysBetween(
      dayNumber(range.start) < dayNumber(date_debut) ? date_debut : range.start,
      date_fin_periode && dayNumber(range.end) > dayNumber(date_fin_periode) ? date_fin_periode : range.end,
    );
    for (const date of days) {
      for (const modele of horaire_base) {
        const jours = joursAt(modele, modele.horaire_base_modele, { debut: date_debut, date, firstDay: 1 });
        const here = jours.filter(({ installation_id }) => installation_id === range.installation_id);
        if (!here.length) continue;
        const quarts = planned.get(modele) ?? [];
        planned.set(modele, quarts);
        quarts.push(...here.map((jour) => quartOf(jour, date)));
      }
    }
    for (const quarts of planned.values()) {
      const busy = new Set(quarts.map(({ date }) => dayNumber(date)));
      quarts.push(...days.filter((date) => !busy.has(dayNumber(date))).map((date) => ({ date })));
    }
  }
  return [...planned].map(([horaire_base, horaires]) => ({ horaire_base, horaires }));
}

const quartOf = <J extends JourPlanifie>(jour: J, date: Date): QuartPlanifie<J> => ({
  date,
  start_time: at(date, jour.debut),
  end_time: at(date, jour.fin),
  backgroundColor: opaque(jour.horairecode?.color),
  color: opaque(jour.horairecode?.font_color),
  horaire_base_modele: jour,
});

/** Colours are stored with their opacity, as `#FF4788FF`. */
export const opaque = (argb: string | null | undefined): string | undefined =>
  argb?.replace('#FF', '#') || undefined;

/** A day at another moment's hours and minutes, or at midnight. */
function at(day: Date, time: Moment | null): Date {
  const clock = time && new Date(time);
  const moment = new Date(day);
  moment.setHours(clock ? clock.getHours() : 0, clock ? clock.getMinutes() : 0, 0, 0);
  return moment;
}
