import { namespace } from '#domain/entities/index';
import { Refusal } from '../errors.ts';
import type { SqlValue } from '../sql.ts';
import type { Item } from './bundle.ts';
import { fromColumn } from './values.ts';

const databaseRefused = 'System.Data.Entity.Infrastructure.DbUpdateException';

/** A refusal for good: applications send again whatever lacks this exception. */
export function refusedSave(message: string, errors: object[] = []): Refusal {
  return new Refusal(errors.length ? 403 : 400, message, {
    EntityErrors: errors.length ? errors : undefined,
    InnerException: { ExceptionType: databaseRefused, Message: message },
  });
}

type Named = Pick<Item, 'type' | 'sentKey'>;

const errorOf = (
  { type, sentKey }: Named,
  field: string | null,
  message: string,
  ErrorName = 'server',
  Custom?: object,
) => ({
  ErrorName,
  EntityTypeName: `${namespace}.${type.name}`,
  KeyValues: sentKey,
  PropertyName: field,
  ErrorMessage: message,
  Custom,
});

/** Refuses a bundle because of one entity; applications show the text at it. */
export const refused = (item: Named, field: string | null, message: string): Refusal =>
  refusedAsWrong([{ item, field, message }]);

export const refusedAsWrong = (
  wrong: readonly { readonly item: Named; readonly field: string | null; readonly message: string }[],
): Refusal =>
  refusedSave(
    wrong[0]!.message,
    wrong.map(({ item, field, message }) => errorOf(item, field, message)),
  );

/** Names all rows that somebody else has deleted: applications can save the others without them. */
export function refusedAsDeleted(items: readonly Named[]): Refusal {
  const message = 'Cet enregistrement a été supprimé entre-temps.';
  return refusedSave(
    message,
    items.map((item) => errorOf(item, null, message, 'deleted')),
  );
}

/** A field that somebody else has changed since the client read it. */
export interface Meanwhile {
  readonly item: Item;
  readonly field: string;
  readonly stored: SqlValue;
}

/**
 * Gives the value that stands there by now with each field: applications show it beside the user's own, and save what
 * she chooses as a change of that value.
 */
export function refusedAsChanged(changes: readonly Meanwhile[]): Refusal {
  return refusedSave(
    "Quelqu'un d'autre a modifié la même chose entre-temps.",
    changes.map(({ item, field, stored }) => {
      const kind = item.type.fields.get(field)!;
      const own = item.row[field];
      // Whoever can't ask tells at least what is not saved.
      const message =
        kind === 'String' && own
          ? `Quelqu'un d'autre a ${stored ? `écrit « ${stored} »` : 'effacé ce texte'} entre-temps. Votre texte n'est pas enregistré : « ${own} ».`
          : "Quelqu'un d'autre vient de modifier cette valeur.";
      return errorOf(item, field, message, 'changed', { stored: fromColumn(kind, stored) });
    }),
  );
}
