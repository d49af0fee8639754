/** Calendar days since 1970: dates are counted as the calendar shows them, whatever the clocks did meanwhile. */
export const dayNumber = (date: Date): number =>
  Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000;

/**
 * The week of a cycle that a date falls in, from 1: the week that holds the start is the first, whatever day that is.
 * Agreements count their weeks from Monday (1), employees' schedules from Sunday (0). Before the start it is 0 or less.
 */
export function weekOfCycle(start: Date, date: Date, weeks: number, firstDay: 0 | 1): number {
  const weekStart = (day: Date) => dayNumber(day) - ((day.getDay() - firstDay + 7) % 7);
  return weeks ? (((weekStart(date) - weekStart(start)) / 7) % weeks) + 1 : 0;
}
