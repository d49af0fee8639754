import { namespace } from '../../domain/entities/index.ts';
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

/** Refuses a bundle because of one entity; applications show the text at it. */
export function refused(
  { type, sentKey }: Pick<Item, 'type' | 'sentKey'>,
  field: string | null,
  message: string,
): Refusal {
  return refusedSave(message, [
    {
      ErrorName: 'server',
      EntityTypeName: `${namespace}.${type.name}`,
      KeyValues: sentKey,
      PropertyName: field,
      ErrorMessage: message,
    },
  ]);
}
