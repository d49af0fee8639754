import { fold } from '../text/fold.ts';
import { digits, duration } from './write.ts';

/** What a reader makes of a typed text: the value, null for an empty text, undefined when it doesn't understand. */
export type Read<V> = V | null | undefined;

/** « 9,35 », « 9.35 », « 1 234,5 $ », « −3 », « 1,234.50 ». One comma alone is always the decimal one. */
export function readNumber(text: string): Read<number> {
  let plain = text.replace(/[\s\u00a0\u202f$]/g, '').replace(/^[−–]/, '-');
  if (!plain) return null;
  const [comma, point] = [plain.lastIndexOf(','), plain.lastIndexOf('.')];
  if (comma >= 0 && point >= 0) plain = plain.replaceAll(comma > point ? '.' : ',', '');
  plain = plain.replace(',', '.');
  return /^[-+]?(\d+(\.\d*)?|\.\d+)$/.test(plain) ? Number(plain) : undefined;
}

/** In French, and in English as other systems and many parents write it. */
const months = [
  ['janvier', 'january'],
  ['fevrier', 'february'],
  ['mars', 'march'],
  ['avril', 'april'],
  ['mai', 'may'],
  ['juin', 'june'],
  ['juillet', 'july'],
  ['aout', 'august'],
  ['septembre', 'september'],
  ['octobre', 'october'],
  ['novembre', 'november'],
  ['decembre', 'december'],
];

/** « jui » could be two months, and is none. */
function monthOf(text: string): number {
  const plain = fold(text);
  const found = months.filter((names) => plain.length > 2 && names.some((name) => name.startsWith(plain)));
  return found.length === 1 ? months.indexOf(found[0]) + 1 : 0;
}

const hourBehind =
  /(?<=\d)[T ,]+(?:à |at )?\d{1,2} ?[:h] ?(?:\d{2})?(?::\d{2}(?:\.\d+)?)?(?: ?[ap]\.?m\.?|Z|[+-]\d{2}:?\d{2})?$/i;

/**
 * « 2026-03-05 », « 2026/3/5 », « 20260305 », « 05/03/2026 », « le jeudi 5 mars 2026 », « 1er janv. 2026 », « March 5, 2026 »,
 * with or without an hour behind. The day comes before the month, unless only the other way makes a date. A year has four digits.
 */
export function readDate(text: string): Read<Date> {
  const plain = text
    .normalize('NFKC')
    .replace(/[‐–—−]/g, '-')
    .replace(/(?<=\d)\s*([-/.])\s*(?=\d)/g, '$1')
    .trim()
    .replace(/(?<=\d)\.$/, '')
    .replace(hourBehind, '');
  if (!plain) return null;
  let found = /^(\d{4})[-/. ](\d{1,2})[-/. ](\d{1,2})$/.exec(plain) ?? /^(\d{4})(\d{2})(\d{2})$/.exec(plain);
  if (found) return dateOf(+found[1], +found[2], +found[3]);
  found = /^(\d{1,2})[-/. ](\d{1,2})[-/. ](\d{4})$/.exec(plain);
  if (found) return dateOf(+found[3], +found[2], +found[1]) ?? dateOf(+found[3], +found[1], +found[2]);
  found = /^(?:\p{L}+\.?,? +){0,2}(\d{1,2})(?:er)?[- ]+(\p{L}+)[.,]?[- ]+(\d{4})$/u.exec(plain);
  if (found) return dateOf(+found[3], monthOf(found[2]), +found[1]);
  found = /^(?:\p{L}+\.?,? +)?(\p{L}+)\.? +(\d{1,2})(?:st|nd|rd|th)?,? +(\d{4})$/u.exec(plain);
  return found ? dateOf(+found[3], monthOf(found[1]), +found[2]) : undefined;
}

function dateOf(year: number, month: number, day: number): Date | undefined {
  const date = new Date(year, month - 1, day);
  return year >= 1000 && date.getMonth() === month - 1 && date.getDate() === day ? date : undefined;
}

/** « 8:30 », « 8h30 », « 8 h », « 0830 », « 8 » and « 1:30 PM » give a time of day as the entities store it: PT8H30M. */
export function readTime(text: string): Read<string> {
  const plain = text.trim().toLowerCase();
  if (!plain) return null;
  const found =
    /^(\d{1,2})(?:\s*(?:[:h.]|heures?)\s*(\d{2})?(?::\d{2})?)?\s*(?:min|m)?\s*([ap])?\.?m?\.?$/.exec(plain) ??
    /^(\d{1,2})(\d{2})()$/.exec(plain) ??
    /^pt(?=\d)(?:(\d{1,2})h)?(?:(\d{1,2})m)?()(?:\d+s)?$/.exec(plain);
  if (!found) return undefined;
  const [hours, minutes] = [Number(found[1] ?? 0), Number(found[2] ?? 0)];
  const half = found[3];
  if (minutes > 59 || hours > (half ? 12 : 23) || (half && !hours)) return undefined;
  return duration(half ? (hours % 12) + (half === 'p' ? 12 : 0) : hours, minutes);
}

const words = /\p{L}{2}/u;
/** Ten digits, perhaps among words, then nothing more than an extension that says so: not « après 17 h ». */
const amongWords =
  /^[^\d+]*\+?(?:1[^\p{L}\d]*)?\d(?:[^\p{L}\d]*\d){9}(?!\d)(?:\D*|\D*?(?<!\p{L})(?:poste?|p|ext|extension|x|#)[.: #]*\d+\D*)$/iu;
const withoutArea = /^\D*\d{3}[-. ]\d{4}\D*$/;
const abroad = /\+\D*[02-9]|^\D*0(?:0|11)/;

/**
 * The digits of a phone number and its extension, also of one that is still being typed. Not understood: two numbers, a
 * number of another continent, one spelled in letters or one without its area code, which the digits alone would garble.
 */
export function readPhone(text: string): Read<string> {
  if (abroad.test(text) || withoutArea.test(text) || (words.test(text) && !amongWords.test(text)))
    return undefined;
  const behind = /^\D*1?(?:\D*\d){10}(.*)$/s.exec(text)?.[1] ?? '';
  const isSecondNumber = !words.test(text) && digits(behind).length > 6 && !/^(, )?\d+$/.test(behind);
  return isSecondNumber ? undefined : digits(text);
}
