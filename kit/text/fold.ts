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
  (text === null || text === undefined ? '' : String(text))
    .normalize('NFD')
    .replace(/\p{M}|['’‘ʼ`]/gu, '')
    .toLowerCase()
    .replace(/[œæßøłđðþı]/g, (letter) => whole[letter])
    .replace(/(?<=\p{L})[-‐‑](?=\p{L})/gu, ' ');

/** Whether every word of the search stands somewhere in the text. */
export function matches(text: unknown, search: string): boolean {
  const folded = fold(text);
  return fold(search)
    .split(/\s+/)
    .every((word) => folded.includes(word));
}
