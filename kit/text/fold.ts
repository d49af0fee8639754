import { normalized } from './normalized.ts';

/** Letters that are no plain letter with a sign on it. */
const whole: Record<string, string> = {
  œ: 'oe',
  æ: 'ae',
  ß: 'ss',
  ø: 'o',
  ł: 'l',
  đ: 'd',
  ð: 'd',
  þ: 't',
  ı: 'i',
};

/**
 * A text as people search it: « L’Heureux », « lheureux » and « L'HEUREUX » are one, and so are « Marie-Ève » and « marie eve ».
 */
export const fold = (text: unknown): string =>
  normalized(String(text ?? ''), 'NFD')
    .replace(/\p{M}|['’‘ʼ`]/gu, '')
    .toLowerCase()
    .replace(/[œæßøłđðþı]/g, (letter) => whole[letter])
    .replace(/(?<=\p{L})[-‐‑](?=\p{L})/gu, ' ');

let last: { readonly search: string; readonly words: readonly string[] } | undefined;

/** Other lists, from which names are pasted, write « TREMBLAY, Léa » or « TREMBLAY,Léa »; a comma in « 3,5 » stays. */
function wordsOf(search: string): readonly string[] {
  // A list asks for each of its rows.
  if (last?.search !== search) {
    const words = fold(search).split(/,?\s+|,$|(?<=\p{L}),(?=\p{L})/u);
    last = { search, words: words.filter(Boolean) };
  }
  return last.words;
}

/** Whether every word of the search stands somewhere in the text. */
export function matches(text: unknown, search: string): boolean {
  const folded = fold(text);
  return wordsOf(search).every((word) => folded.includes(word));
}

/** The text in pieces, of which those that hold a word of the search are found. Together they are the text. */
export function mark(text: string, search: string): { readonly text: string; readonly found: boolean }[] {
  const folded = fold(text);
  /** How much of the folded text each letter ends: an apostrophe adds nothing, « œ » two letters. */
  const ends = Array.from({ length: text.length }, (_, i) => fold(text.slice(0, i + 1)).length);
  const isFound = ends.map(() => false);
  for (const word of wordsOf(search)) {
    const start = folded.indexOf(word);
    const end = start + word.length;
    if (start >= 0) ends.forEach((at, i) => (isFound[i] ||= at > start && (ends[i - 1] ?? 0) < end));
  }
  const pieces: { text: string; found: boolean }[] = [];
  for (const [i, found] of isFound.entries()) {
    const last = pieces.at(-1);
    if (last?.found === found) last.text += text[i];
    else pieces.push({ text: text[i], found });
  }
  return pieces;
}
