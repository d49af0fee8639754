/** What a reader makes of a typed text: the value, null for an empty text, undefined when it doesn't understand. */
export type Read<V> = V | null | undefined;

/** « 9,35 », « 9.35 », « 1 234,5 », « −3 », « 1,234.50 ». One comma alone is always the decimal one. */
export function readNumber(text: string): Read<number> {
  let plain = text.replace(/[\s\u00a0\u202f]/g, '').replace(/^[−–]/, '-');
  if (!plain) return null;
  const [comma, point] = [plain.lastIndexOf(','), plain.lastIndexOf('.')];
  if (comma >= 0 && point >= 0) plain = plain.replaceAll(comma > point ? '.' : ',', '');
  plain = plain.replace(',', '.');
  return /^[-+]?(\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : undefined;
}
