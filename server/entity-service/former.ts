import { places } from '#kit/values/places';
import { alike } from '#kit/values/same';
import { refusedSave } from './refusals.ts';

/** What the writer of a record found; undefined from applications that don't tell. */
export const formerOf = (record: unknown): object | undefined =>
  (record as { readonly former?: object | null }).former ?? undefined;

/**
 * For records that are sent as a whole. `former` in the record says how its writer found what she may have changed: where
 * something else stands by now she gets it, and sends again what she wants. `stored` has the form of the record.
 */
export function keepWords(record: unknown, stored: object): void {
  const [own, now] = [places(record as object), places(stored)];
  const changed = [...places(formerOf(record) ?? {})].filter(([place, before]) => {
    // What she takes out of a list says nothing any more.
    const isGone = place.includes('/') && !own.has(place);
    return (
      now.has(place) && !isGone && !alike(now.get(place), before) && !alike(now.get(place), own.get(place))
    );
  });
  if (!changed.length) return;
  const message = "Quelqu'un d'autre a modifié la même chose entre-temps.";
  throw refusedSave(
    message,
    changed.map(([place]) => ({
      ErrorName: 'changed',
      PropertyName: place,
      ErrorMessage: message,
      Custom: { stored: now.get(place) },
    })),
  );
}

interface Addressed {
  readonly email: string | null;
}

/**
 * For lists that are sent as a whole: whoever was added by somebody else since stays in it, and who was taken out doesn't
 * come back. `former` in the record has the list as its writer found it; without it, the list is what she sends.
 */
export function withOthers<T extends Addressed, S extends Addressed>(
  record: unknown,
  list: string,
  own: readonly T[],
  stored: readonly S[],
): (T | S)[] {
  const former = (formerOf(record) as Readonly<Record<string, unknown>> | undefined)?.[list];
  if (!Array.isArray(former)) return [...own];
  const addresses = (rows: readonly Partial<Addressed>[]) =>
    new Set(rows.map((row) => String(row?.email ?? '').toLowerCase()));
  const [before, now, hers] = [addresses(former), addresses(stored), addresses(own)];
  const isIn = (known: ReadonlySet<string>) => (one: Addressed) => known.has((one.email ?? '').toLowerCase());
  const [wasThere, isThere, isHers] = [isIn(before), isIn(now), isIn(hers)];
  return [
    ...own.filter((one) => !wasThere(one) || isThere(one)),
    ...stored.filter((one) => !wasThere(one) && !isHers(one)),
  ];
}
