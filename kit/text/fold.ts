/**
 * A text as people search it: « L’Heureux », « lheureux » and « L'HEUREUX » are one, and so are « Marie-Ève » and « marie eve ».
 */
export const fold = (text: unknown): string =>
  (text === null || text === undefined ? '' : String(text))
    .normalize('NFD')
    .replace(/\p{M}|['’‘ʼ`]/gu, '')
    .toLowerCase()
    .replace(/œ/g, 'oe')
    .replace(/æ/g, 'ae')
    .replace(/(?<=\p{L})[-‐‑](?=\p{L})/gu, ' ');

/** Whether every word of the search stands somewhere in the text. */
export function matches(text: unknown, search: string): boolean {
  const folded = fold(text);
  return fold(search)
    .split(/\s+/)
    .every((word) => folded.includes(word));
}
