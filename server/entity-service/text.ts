import type { DatabaseSync } from 'node:sqlite';

const fold = (text: unknown) => (typeof text === 'string' ? text.toLowerCase() : text) as string | null;

/** Texts compare and sort as French readers expect; SQLite alone knows only the letters of English. */
export function addTextFunctions(db: DatabaseSync): void {
  const options = { deterministic: true };
  db.function('fold', options, fold);
  db.function('endswith', options, (text, end) => Number(!!fold(text)?.endsWith(fold(end) ?? '\0')));
  db.function('sortable', options, (text) =>
    typeof text === 'string' ? text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase() : text,
  );
}
