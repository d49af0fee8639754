import type { Row } from '#domain/entities/index';
import { type Check, checks } from '#domain/rules/validation';
import type { Change, Db } from '../db.ts';

/**
 * The fields of a changed row that applications refuse to save, each with what they say beside it. They look at the row
 * as it was read: two people may each change one of two fields that must fit. What was wrong before may stay.
 */
export function wrongFields(
  db: Db,
  { type, state, row, old }: Change,
): readonly (readonly [string, string])[] {
  if (state === 'Deleted' || !(type in checks)) return [];
  const now = withOthers(db, row);
  const before = old && withOthers(db, old);
  return Object.entries(checks[type]!).flatMap(([field, own]: [string, readonly Check[]]) => {
    const isWrong = ({ passes }: Check, held: Readonly<Record<string, unknown>>) =>
      !passes(held as never, held[field]);
    const failing = own.find((check) => isWrong(check, now) && !(before && isWrong(check, before)));
    return failing ? [[field, failing.message] as const] : [];
  });
}

/** A survey is compared with those of its period. */
const withOthers = (db: Db, row: object) => ({
  ...row,
  get horaire_periode() {
    const { horaire_periode_id } = row as Partial<Row<'horaire_sondage'>>;
    return horaire_periode_id && { horaire_sondage: db.all('horaire_sondage', { horaire_periode_id }) };
  },
});
