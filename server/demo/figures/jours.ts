import { day, type Demo } from '../../demo.ts';

/** Neither weekend nor public holiday. */
export function isWorkday({ one }: Pick<Demo, 'one'>, date: string): boolean {
  const weekday = new Date(date).getDay();
  return weekday > 0 && weekday < 6 && !one('ferie', { date_ferie: day(0, date) });
}

/** The workday so many days away, or the last one before it. */
export function workday(d: Pick<Demo, 'one'>, offset: number): string {
  let date = day(Math.floor(offset));
  while (!isWorkday(d, date)) date = day(-1, date);
  return date;
}
