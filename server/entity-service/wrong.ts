import type { Row } from '#domain/entities/index';
import { type Check, checks } from '#domain/rules/validation';
import { alike } from '#kit/values/same';
import type { Change, Db } from '../db.ts';
import type { Item } from './bundle.ts';
import { typeNamed } from './model.ts';
import type { Meanwhile } from './refusals.ts';
import type { Sight } from './sight.ts';
import { fromColumn } from './values.ts';

/** A note or a signature with a picture in it. What one person saves, all tablets of the house may read. */
const longestText = 2_000_000;
const fits: Check = {
  name: 'fits',
  message: `Ce texte est trop long : ${longestText.toLocaleString('fr-CA')} caractères au plus.`,
  passes: (_, value) => typeof value !== 'string' || value.length <= longestText,
};

/**
 * The fields of a changed row that applications refuse to save, each with what they say beside it. They look at the row
 * as it was read: two people may each change one of two fields that must fit. What was wrong before may stay.
 */
export function wrongFields(
  db: Db,
  { type, state, row, old }: Change,
): readonly (readonly [string, string])[] {
  if (state === 'Deleted') return [];
  const now = withOthers(db, row);
  const before = old && withOthers(db, old);
  const checksOf = (checks[type] ?? {}) as Readonly<Record<string, readonly Check[]>>;
  const { fields, files } = typeNamed(type);
  return [...fields.keys()].flatMap((field) => {
    const own = [...(files.includes(field) ? [] : [fits]), ...(checksOf[field] ?? [])];
    const isWrong = ({ passes }: Check, held: Readonly<Record<string, unknown>>) =>
      !passes(held as never, held[field]);
    const failing = own.find((check) => isWrong(check, now) && !(before && isWrong(check, before)));
    return failing ? [[field, failing.message] as const] : [];
  });
}

/**
 * The fields that somebody else has changed, and without which nothing would be wrong: what the user sees fits. She is
 * asked about them, as about those that both have changed.
 */
export function wrongUnseen(db: Db, sight: Sight, item: Item, change: Change): Meanwhile[] {
  const { type, state, row, seen } = item;
  const stored = state === 'Modified' && sight.read(type, row);
  if (!stored) return [];
  const wrong = wrongFields(db, change).length;
  return [...type.fields]
    .filter(([field]) => field in seen && !(field in row) && !alike(seen[field], stored[field]))
    .filter(([field, kind]) => {
      const asSeen = { ...change.row, [field]: fromColumn(kind, seen[field]!) };
      return wrongFields(db, { ...change, row: asSeen }).length < wrong;
    })
    .map(([field]) => ({ item, field, stored: stored[field]! }));
}

/** A survey is compared with those of its period. */
const withOthers = (db: Db, row: object) => ({
  ...row,
  get horaire_periode() {
    const { horaire_periode_id } = row as Partial<Row<'horaire_sondage'>>;
    return horaire_periode_id && { horaire_sondage: db.all('horaire_sondage', { horaire_periode_id }) };
  },
});
