/**
 * Whole months from a birth to a date, both as `YYYY-MM-DD…`. Where a month has no such day its last one counts: who was
 * born on 29 February is a year older on the 28th.
 */
export function ageEnMois(naissance: string, date: string): number {
  const [[year, month, day], [toYear, toMonth, toDay]] = [naissance, date].map(
    (text) => text.slice(0, 10).split('-').map(Number) as [number, number, number],
  ) as [[number, number, number], [number, number, number]];
  const lastDay = new Date(toYear, toMonth, 0).getDate();
  return (toYear - year) * 12 + toMonth - month - (toDay < Math.min(day, lastDay) ? 1 : 0);
}

/** "1 an", "3 ans" */
export function ageEnAnnees(naissance: string, date: string): string {
  const years = Math.floor(ageEnMois(naissance, date) / 12);
  return `${years} an${years > 1 ? 's' : ''}`;
}
