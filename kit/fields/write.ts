const two = (n: number): string => String(n).padStart(2, '0');

/** 2026-03-05, in the device's zone. */
export const writeDate = (date: Date): string =>
  `${String(date.getFullYear()).padStart(4, '0')}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;

/** 14:30, in the device's zone. */
export const writeTime = (date: Date | null | undefined): string =>
  date ? `${two(date.getHours())}:${two(date.getMinutes())}` : '';

/** 2026-03-05 14:30, in the device's zone. */
export const writeDateTime = (date: Date): string => `${writeDate(date)} ${writeTime(date)}`;

/** "1er juillet", or with the parts that are asked for: "mercredi 1er juillet". */
export function writeDay(
  date: Date,
  parts: Intl.DateTimeFormatOptions = { day: 'numeric', month: 'long' },
): string {
  const text = date.toLocaleString('fr-CA', parts);
  return date.getDate() === 1 ? text.replace(/\b1 /, '1er ') : text;
}

export const writeNumber = (value: number): string => String(value).replace('.', ',');

const amounts = new Intl.NumberFormat('fr-CA', { style: 'currency', currency: 'CAD' });
/** 1 234,50 $ */
export const writeAmount = (value: number): string => amounts.format(value);

/** "PT7H30M" gives "07:30"; a duration of a day or more starts anew at midnight. */
export function toTime(duration: string | null | undefined): string {
  const found = /T(?:(\d+)H)?(?:(\d+)M)?(?:(\d+)(?:\.\d+)?S)?/.exec(duration ?? '');
  if (!found) return '';
  const [hours, minutes, seconds] = found.slice(1).map((part) => Number(part ?? 0));
  const total = hours * 60 + minutes + Math.floor(seconds / 60);
  return `${two(Math.floor(total / 60) % 24)}:${two(total % 60)}`;
}

/** As entities store a time of day: "PT7H30M". */
export const duration = (hours: number, minutes: number): string =>
  hours || minutes ? `PT${hours ? `${hours}H` : ''}${minutes ? `${minutes}M` : ''}` : 'PT0S';
export const timeOf = (date: Date | null | undefined): string | null =>
  date ? duration(date.getHours(), date.getMinutes()) : null;

const weekday = new Intl.DateTimeFormat('fr-CA', { weekday: 'long' });

/** "lundi le 04" */
export function toDayDesc(date: Date | string | null | undefined): string {
  if (!date) return '';
  // A date alone would be read as midnight in Greenwich, which is the day before here.
  const day = new Date(typeof date === 'string' && date.length === 10 ? `${date}T00:00` : date);
  return `${weekday.format(day)} le ${two(day.getDate())}`;
}

export const digits = (value: unknown): string => String(value || '').replace(/\D/g, '');

/** Ten digits as "(514) 555-1234", with the country code before and the extension behind: "1 (514) 555-1234, 12". */
export function phonenumber(value: string | number | null | undefined): string {
  const all = digits(value);
  const [country, number] = all.startsWith('1') ? ['1 ', all.slice(1)] : ['', all];
  const [area, exchange, line, extension] = cut(number, 3, 6, 10, 20);
  if (!exchange) return all;
  return `${country}(${area}) ${exchange}${line && `-${line}`}${extension && `, ${extension}`}`;
}

/** The same without an extension. */
export function phonenumbernoext(value: string | number | null | undefined): string {
  const all = digits(value);
  return phonenumber(all.slice(0, all.startsWith('1') ? 11 : 10));
}

/** A social insurance number by threes: "555 555 555". */
export function nas(value: string | number | null | undefined): string {
  const [first, second, third, rest] = cut(digits(value), 3, 6, 9, 20);
  return [first, second, third].filter(Boolean).join(' ') + (rest && `, ${rest}`);
}

const cut = (text: string, ...ends: number[]): string[] =>
  ends.map((end, i) => text.slice(ends[i - 1] ?? 0, end));
