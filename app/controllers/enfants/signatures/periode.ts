import type { AnneeScolaire } from '#domain/rules/anneeScolaire';
import { plusMonths, plusDays } from '#domain/rules/cycle';
import { finAuPlusTard } from '#domain/rules/periodeFiches';
import { writeDate } from '#kit/fields/write';
import type { Periode } from '../service/documentSignatureService.ts';

const parse = (day: string) => new Date(`${day.slice(0, 10)}T00:00`);

interface Limites {
  /** Of the first day of a new period. */
  readonly min: Date;
  readonly max: Date;
  /** The day after the last period. */
  readonly debut: Date | null;
}

/** A new period follows the last one, whatever year is shown, or begins up to a month before the school year or after it. */
export function limitesDe(annee: AnneeScolaire, derniere: Periode | undefined): Limites {
  const first = plusMonths(parse(annee.dateDebut), -1);
  const next = derniere && plusDays(parse(derniere.date_fin), 1);
  const min = next && next > first ? next : first;
  const last = plusMonths(parse(annee.dateFin), 1);
  return { min, max: min > last ? min : last, debut: next ? min : null };
}

/** What is wrong with the dates; an empty text while one is missing, and null when they will do. */
export function problemeDe(
  debut: Date | null,
  fin: Date | null,
  { min, max }: Pick<Limites, 'min' | 'max'>,
): string | null {
  if (!debut || !fin) return '';
  if (debut < min) return `La date de début doit être plus grande ou égale à ${writeDate(min)}.`;
  if (debut > max) return `La date de début doit être plus petite ou égale à ${writeDate(max)}.`;
  if (debut > fin) return 'La date de début doit être plus petite que la date de fin';
  if (fin > finAuPlusTard(debut)) return 'La période ne doit pas dépasser 6 semaines au total';
  return null;
}

/** An end that no longer fits a new beginning gives way to the next day. */
export const finPour = (debut: Date | null, fin: Date | null, limites: Limites): Date | null =>
  debut && problemeDe(debut, fin, limites) !== null ? plusDays(debut, 1) : fin;
