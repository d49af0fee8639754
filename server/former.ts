import { refusedSave } from './entity-service/refusals.ts';

type Texts = Readonly<Record<string, unknown>>;

/**
 * For records that are sent as a whole. `former` in the record says how its writer found the texts: where another one
 * stands by now she gets it, and sends again what she wants.
 */
export function keepWords(record: unknown, stored: Texts): void {
  const { former, ...own } = record as Texts & { readonly former?: Texts | null };
  const changed = Object.entries(former ?? {}).filter(([field, before]) => {
    const now = stored[field] ?? '';
    return field in stored && now !== (before ?? '') && now !== (own[field] ?? '');
  });
  if (!changed.length) return;
  const message = "Quelqu'un d'autre a modifié la même chose entre-temps.";
  throw refusedSave(
    message,
    changed.map(([field]) => ({
      ErrorName: 'changed',
      PropertyName: field,
      ErrorMessage: message,
      Custom: { stored: stored[field] },
    })),
  );
}
