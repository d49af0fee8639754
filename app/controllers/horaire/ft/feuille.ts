import { statutFt, typeFt } from '#domain/entities/codes';
import { dayNumber, daysBetween, plusDays } from '#domain/rules/cycle';
import { minutesQuart } from '#domain/rules/durees';
import { cleSemaine } from '#domain/rules/periodePaie';
import { writeDate } from '#kit/fields/write';
import { type Couleurs, couleursDe, vert } from '../service/couleurs.ts';
import {
  type Ft,
  type Horaire,
  jourCourt,
  minutesFt,
  minutesPuce,
  type Periode,
  type Puce,
  somme,
} from '../service/temps.ts';
import { type Case, type Trait, bandeDe } from './bande.ts';

/** All that is known of an employee's days: what was planned, what her badge told, what was noted. */
interface Sources {
  readonly horaires: readonly Horaire[];
  readonly puces: readonly Puce[];
  readonly fts: readonly Ft[];
}

/** A day of a timesheet. Minutes are sums over the rows that count. */
export interface Jour {
  readonly jour: Date;
  /** `2026-01-05` */
  readonly date: string;
  /** "lun. 05" */
  readonly desc: string;
  readonly isWeekend: boolean;
  readonly horaires: readonly Horaire[];
  readonly puces: readonly Puce[];
  readonly ftEmployes: readonly Ft[];
  /** The official rows. */
  readonly fts: readonly Ft[];
  readonly horaireCodes: readonly (Couleurs & { readonly code: string })[];
  /** Null without rows; a removed row counts. */
  readonly approuveEmploye: boolean | null;
  readonly approuveCPE: boolean | null;
  readonly hasNote: boolean;
  readonly horairesByHour: readonly Case[];
  readonly pucesByHour: readonly Case[];
  readonly ftEmployesByHour: readonly Case[];
  readonly ftsByHour: readonly Case[];
  readonly totalHoraire: number;
  readonly totalPuce: number;
  readonly totalPresenceHisto: number;
  readonly totalPresenceFt: number;
}

export interface Semaine {
  /** `2026-02` */
  readonly week: string;
  readonly days: readonly Jour[];
  readonly hasHoraires: boolean;
  readonly hasPuces: boolean;
  /** Something stands on its Saturday or Sunday. */
  readonly hasWeekend: boolean;
  /** Somebody has noted something, and none of it waits for the employee's submission. */
  readonly ftEmployeStarted: boolean;
  readonly ftEmployeApprouved: boolean;
}

/** The timesheet of an employee in a pay period. */
export interface Feuille {
  readonly weeks: readonly Semaine[];
  /** Minutes: of the coded official rows for a manager, else of the employee's own. */
  readonly total: number;
  readonly summary: readonly { readonly week: string; readonly code: string; readonly total: number }[];
}

const compte = ({ statut }: Ft): boolean => statut === statutFt.comptee;

export function feuilleDe(sources: Sources, { start, end }: Periode, isManager: boolean): Feuille {
  const on = <T extends { readonly start_time: Date | null }>(rows: readonly T[]) =>
    Map.groupBy(
      rows.filter(({ start_time }) => start_time),
      ({ start_time }) => dayNumber(start_time!),
    );
  const [horaires, puces, fts] = [on(sources.horaires), on(sources.puces), on(sources.fts)];
  const days = daysBetween(start, end).map((day) => {
    const number = dayNumber(day);
    return jourDeFeuille(day, {
      horaires: horaires.get(number) ?? [],
      puces: puces.get(number) ?? [],
      fts: fts.get(number) ?? [],
    });
  });
  const weeks = Array.from({ length: Math.ceil(days.length / 7) }, (_, index) =>
    semaineDe(cleSemaine(plusDays(start, index * 7)), days.slice(index * 7, index * 7 + 7)),
  );
  const summary = weeks.flatMap(({ week, days }) => {
    const rows = days.flatMap((day) =>
      isManager ? day.fts.filter(({ horairecode }) => horairecode) : day.ftEmployes,
    );
    const codes = Map.groupBy(rows.filter(compte), ({ horairecode }) => horairecode?.description ?? '');
    return [...codes].map(([code, counted]) => ({ week, code, total: somme(counted, minutesFt) }));
  });
  return { weeks, summary, total: somme(summary, ({ total }) => total) };
}

function jourDeFeuille(jour: Date, { horaires, puces, fts: rows }: Sources): Jour {
  const ftEmployes = rows.filter(({ type_ft }) => type_ft === typeFt.employe);
  const fts = rows.filter(({ type_ft }) => type_ft !== typeFt.employe);
  const codes = new Map(
    horaires.flatMap(({ horairecode }) => (horairecode?.code ? [[horairecode.code, horairecode]] : [])),
  );
  // The code of a presence is white, and so would be its hours.
  const presences = puces.map(({ start_time: debut, end_time: fin, horairecode }): Trait => ({
    debut,
    fin,
    horairecode: { code: horairecode?.code ?? null, color: null, font_color: null },
  }));
  return {
    jour,
    date: writeDate(jour),
    desc: jourCourt(jour),
    isWeekend: [0, 6].includes(jour.getDay()),
    horaires,
    puces,
    ftEmployes,
    fts,
    horaireCodes: [...codes]
      .sort(([a], [b]) => a.localeCompare(b, 'fr'))
      .map(([code, horairecode]) => ({ code, ...couleursDe(horairecode, vert) })),
    approuveEmploye: ftEmployes.length ? ftEmployes.every(({ approuve_employe }) => approuve_employe) : null,
    approuveCPE: fts.length ? fts.every(({ approuve_cpe }) => approuve_cpe) : null,
    hasNote: [...rows, ...horaires].some(({ note_employe }) => note_employe),
    horairesByHour: bandeDe(horaires),
    pucesByHour: bandeDe(presences),
    ftEmployesByHour: bandeDe(ftEmployes.filter(compte)),
    ftsByHour: bandeDe(fts.filter(compte)),
    totalHoraire: somme(horaires, minutesQuart),
    totalPuce: somme(puces, minutesPuce),
    totalPresenceHisto: somme(ftEmployes.filter(compte), minutesFt),
    totalPresenceFt: somme(fts.filter(compte), minutesFt),
  };
}

function semaineDe(week: string, days: readonly Jour[]): Semaine {
  return {
    week,
    days,
    hasHoraires: days.some(({ horaires }) => horaires.length),
    hasPuces: days.some(({ puces }) => puces.length),
    hasWeekend: days.some(
      ({ isWeekend, horaires, puces, fts, ftEmployes }) =>
        isWeekend && [horaires, puces, fts, ftEmployes].some((rows) => rows.length),
    ),
    ftEmployeStarted: days.some(({ fts, ftEmployes }) => fts.length || ftEmployes.length),
    ftEmployeApprouved: days.every(({ approuveEmploye }) => approuveEmploye !== false),
  };
}

/** The employee has submitted all that she noted: only the final submission is missing. */
export function readyToLock({ weeks }: Feuille): boolean {
  const rows = weeks.flatMap(({ days }) => days.flatMap(({ ftEmployes }) => ftEmployes));
  return rows.length > 0 && rows.every(({ approuve_employe }) => approuve_employe);
}
