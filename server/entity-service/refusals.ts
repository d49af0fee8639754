import { namespace } from '#domain/entities/index';
import { Refusal } from '../errors.ts';
import type { Item } from './bundle.ts';

const databaseRefused = 'System.Data.Entity.Infrastructure.DbUpdateException';

/** A refusal for good: applications send again whatever lacks this exception. */
export function refusedSave(message: string, errors: object[] = []): Refusal {
  return new Refusal(errors.length ? 403 : 400, message, {
    EntityErrors: errors.length ? errors : undefined,
    InnerException: { ExceptionType: databaseRefused, Message: message },
  });
}

type Named = Pick<Item, 'type' | 'sentKey'>;

const errorOf = ({ type, sentKey }: Named, field: string | null, message: string, ErrorName = 'server') => ({
  ErrorName,
  EntityTypeName: `${namespace}.${type.name}`,
  KeyValues: sentKey,
  PropertyName: field,
  ErrorMessage: message,
});

/** Refuses a bundle because of one entity; applications show the text at it. */
export const refused = (item: Named, field: string | null, message: string): Refusal =>
  refusedSave(message, [errorOf(item, field, message)]);

/** Names all rows that somebody else has deleted: applications can save the others without them. */
export function refusedAsDeleted(items: readonly Named[]): Refusal {
  const message = 'Cet enregistrement a été supprimé entre-temps.';
  return refusedSave(
    message,
    items.map((item) => errorOf(item, null, message, 'deleted')),
  );
}
