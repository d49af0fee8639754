import type { Entity } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { writeDate } from '#kit/fields/write';

export type Screen = Entity<'screen'>;
export type SourceDetail = Entity<'source_detail'>;

export const byDescription = (a: Screen, b: Screen): number =>
  (a.description ?? '').localeCompare(b.description ?? '', 'fr');

/** A content that has an end is past the day after it; its start plays no part. */
export const isCurrent = ({ date_fin }: Pick<SourceDetail, 'date_fin'>, today: Date): boolean =>
  !date_fin || writeDate(date_fin) >= writeDate(today);

/** How long a content can show, by one tap. */
export const ends = ['nd', 'oneDay', 'oneWeek', 'twoWeeks', 'oneMonth', 'twoMonths'] as const;
export type End = (typeof ends)[number];

/** The last day; none without an end. */
export function endOf(start: Date, end: End): Date | null {
  const [year, month, date] = [start.getFullYear(), start.getMonth(), start.getDate()];
  const inDays = (days: number) => new Date(year, month, date + days);
  const inMonths = (months: number) => {
    const lastDay = new Date(year, month + months + 1, 0).getDate();
    return new Date(year, month + months, Math.min(date, lastDay));
  };
  switch (end) {
    case 'nd':
      return null;
    case 'oneDay':
      return inDays(0);
    case 'oneWeek':
      return inDays(6);
    case 'twoWeeks':
      return inDays(13);
    case 'oneMonth':
      return inMonths(1);
    case 'twoMonths':
      return inMonths(2);
  }
}

/** Which of them the dates of a content are; none when its end was chosen freely. An end before the start counts as one day. */
export function endFor(start: Date, last: Date | null): End | undefined {
  if (last && writeDate(last) < writeDate(start)) return 'oneDay';
  const isSame = (other: Date | null) => (other && writeDate(other)) === (last && writeDate(last));
  return ends.find((end) => isSame(endOf(start, end)));
}

/** By `order` or `semaine`; rows without one come first. */
export const inOrder = <K extends 'order' | 'semaine', T extends { readonly [F in K]: number | null }>(
  rows: readonly T[],
  field: K,
): T[] => [...rows].sort((a, b) => (a[field] ?? 0) - (b[field] ?? 0));

/** Changes places with the neighbour; false at the edge, where there is none. */
export function swap<K extends 'order' | 'semaine', T extends { [F in K]: number | null }>(
  rows: readonly T[],
  field: K,
  row: T,
  step: 1 | -1,
): boolean {
  const sorted = inOrder(rows, field);
  const other = sorted[sorted.indexOf(row) + step];
  if (!other || !sorted.includes(row)) return false;
  [row[field], other[field]] = [other[field], row[field]];
  return true;
}

/** What somebody has written there: a message, or the days of a menu. */
export function textsOf({ source, message, source_detail_calendrier: weeks }: SourceDetail): string[] {
  const days = () => inOrder(weeks, 'semaine').flatMap((week) => weekdays.map((jour) => week[jour]));
  return (source?.type === 1 ? days() : [message]).filter((text): text is string => !!text?.trim());
}

/** Whether there is something to show: a text, a day of a menu, a photo. */
export const isFilled = (detail: SourceDetail): boolean =>
  !!(detail.source?.type === 2 ? detail.source_detail_image : textsOf(detail)).length;
