/*
 * Pure helpers for the steps of a declaration, with times as minutes since midnight.
 */
import { toTime } from '#kit/fields/write';
import type { Etape } from './analyseService.ts';

/** The first step of a declaration: one educator opens the house. */
export function premieresEtapes(ouverture: string | null | undefined): Etape[] {
  const time = toTime(ouverture);
  if (!time) return [];
  // "07:00" gives 7 * 60 + 0 = 420.
  const [hours, minutes] = time.split(':').map(Number) as [number, number];
  return [{ minute: hours * 60 + minutes, count: 1 }];
}

/** Whoever was there before this time is there still. */
export const nombreAvant = (etapes: readonly Etape[], minute: number): number =>
  etapes
    .filter((etape) => etape.minute !== null && etape.minute < minute)
    .sort((a, b) => a.minute! - b.minute!)
    .at(-1)?.count ?? 1;

export const placer = (etapes: readonly Etape[], etape: Etape, minute: number): Etape[] => {
  // The step itself is left out, so its old time cannot feed its own count. With steps of 3 at 420
  // and 5 at 660, placing one at 540 gives it 3.
  const others = etapes.filter((one) => one !== etape);
  const count = nombreAvant(others, minute);
  return etapes.map((one) => (one === etape ? { minute, count } : one));
};

/**
 * Zero takes the singular, as French does.
 */
export const phrase = (count: number): string =>
  count > 1 ? 'éducatrices sont présentes.' : 'éducatrice est présente.';
