const names = new Intl.DateTimeFormat('fr-CA', { month: 'long', year: 'numeric' });

/** "décembre 2026" */
export const monthName = (day: Date): string => names.format(day);

/** The whole month that lies `months` from that of the day, to its last millisecond. */
export function monthFrom(day: Date, months = 0): { readonly debut: Date; readonly fin: Date } {
  const start = (more: number) => new Date(day.getFullYear(), day.getMonth() + months + more, 1);
  return { debut: start(0), fin: new Date(start(1).getTime() - 1) };
}

/** "2026-03-05 09:31" */
export const moment = (date: string | null): string => (date ?? '').slice(0, 16).replace('T', ' ');
