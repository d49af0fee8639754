import { day } from '../time.ts';

/**
 * The next birthday, today's included; the first one comes a year after the birth, also of a child who is still awaited.
 * Who was born on 29 February has it on the 28th in other years.
 */
export function prochaineFete(naissance: string, today = day()): string {
  const feteDe = (year: number) => {
    const isLeapYear = new Date(year, 1, 29).getMonth() === 1;
    const jour = naissance.slice(5, 10);
    return `${year}-${jour === '02-29' && !isLeapYear ? '02-28' : jour}T00:00:00`;
  };
  const year = Math.max(Number(today.slice(0, 4)), Number(naissance.slice(0, 4)) + 1);
  return feteDe(year) >= today ? feteDe(year) : feteDe(year + 1);
}
