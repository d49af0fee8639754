import { MetadataStore } from 'breeze-client';
import { entityErrorsOf } from '../requests/failures.ts';
import type { BundleRow } from './bundles.ts';

/** A field that somebody else has changed since it was read here. */
export interface Conflict {
  readonly row: BundleRow;
  readonly field: string;
  /** What stands there by now, as the server tells it. */
  readonly stored: unknown;
}

/** What such a refusal is about, among the rows that were sent. */
export function conflictsOf(
  error: unknown,
  rows: readonly BundleRow[],
  store: MetadataStore,
): readonly Conflict[] {
  return entityErrorsOf(error).flatMap(({ EntityTypeName, KeyValues, PropertyName: field, Custom }) => {
    const type = store.getAsEntityType(MetadataStore.normalizeTypeName(EntityTypeName));
    const row = rows.find(
      (one) =>
        store.getAsEntityType(one.entityAspect.entityTypeName) === type &&
        type.keyProperties.every(({ name }, i) => String(one[name]) === String(KeyValues[i])),
    );
    return row ? { row, field, stored: Custom?.stored ?? null } : [];
  });
}

/** The rows with what the user has chosen, as changes of what stands there by now. */
export const withChoices = (
  rows: readonly BundleRow[],
  choices: readonly (Conflict & { readonly value: unknown })[],
): BundleRow[] =>
  rows.map((row) => {
    const own = choices.filter((choice) => choice.row === row);
    const values = Object.fromEntries(own.map(({ field, value }) => [field, value]));
    const stored = Object.fromEntries(own.map(({ field, stored }) => [field, stored]));
    const originalValuesMap = { ...row.entityAspect.originalValuesMap, ...stored };
    return { ...row, ...values, entityAspect: { ...row.entityAspect, originalValuesMap } };
  });

/** Both texts: the first whole, with what the second goes on to say, then what only the second says. */
export function bothTexts(first: string, second: string): string {
  const isMarkup = /<\/?\w+[^>]*>/.test(first + second);
  const partsOf = (text: string) =>
    text
      .split(isMarkup ? /(?<=<\/(?:p|div|li|ul|ol)>|<br ?\/?>)/ : /\n|(?<=[.!?]) +/)
      .filter((part) => part.trim());
  const known = new Set(partsOf(first).map((part) => part.trim()));
  /** Lines of the first, each with the longer one that the second has in its place. */
  const longer = new Map<string, string>();
  const rest = partsOf(second).filter((part) => {
    const text = part.trim();
    if (known.has(text)) return false;
    const begun = [...known].find((one) => text.startsWith(one) && /^[\s,;]/.test(text.slice(one.length)));
    if (isMarkup || begun === undefined || longer.has(begun)) return true;
    longer.set(begun, text);
    return false;
  });
  const whole = first
    .split(/(\n|(?<=[.!?]) +)/)
    .map((part) => longer.get(part.trim()) ?? part)
    .join('');
  const isBlock = isMarkup && /<\/(?:p|div|ul|ol)>\s*$/.test(first);
  const between = isBlock ? '' : isMarkup ? '<br>' : '\n';
  return [whole, rest.join(isMarkup ? '' : ' ')].filter(Boolean).join(between);
}
