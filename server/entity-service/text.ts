import type { DatabaseSync } from 'node:sqlite';
import { normalized } from '#kit/text/normalized';

const fold = (text: unknown) => (typeof text === 'string' ? text.toLowerCase() : text) as string | null;

/** Texts compare and sort as French readers expect; SQLite alone knows only the letters of English. */
export function addTextFunctions(db: DatabaseSync): void {
  const options = { deterministic: true };
  db.function('fold', options, fold);
  // A query may ask it of a number as well.
  db.function('endswith', options, (text, end) =>
    Number(text !== null && end !== null && String(fold(text)).endsWith(String(fold(end)))),
  );
  db.function('sortable', options, (text) =>
    typeof text === 'string' ? normalized(text, 'NFD').replace(/\p{M}/gu, '').toLowerCase() : text,
  );
}
