import { HttpFailure } from '../http/http.ts';

/** What the server says of an error of its own. */
interface ServerError {
  readonly ExceptionType?: string;
  readonly ExceptionMessage?: string;
  readonly InnerException?: { readonly ExceptionType?: string };
}

/** The server may have done its work although no answer came. */
export const unanswered: readonly number[] = [0, -1, 502, 504];

/** The server was there and broke down at this very request; without an answer, or behind a gateway, nobody gets through. */
export const isBreakdown = (error: unknown): boolean => error instanceof HttpFailure && error.status === 500;

export function readFailure(error: unknown): { status: number; message: string; body: ServerError } {
  if (!(error instanceof HttpFailure)) return { status: 0, message: String(error), body: {} };
  const { status, message, data } = error;
  return { status, message, body: typeof data === 'object' && data !== null ? data : {} };
}

/** The database refuses the rows of a save. */
export const isRefusedByDatabase = ({ InnerException }: ServerError): boolean =>
  InnerException?.ExceptionType === 'System.Data.Entity.Infrastructure.DbUpdateException';

export const isDatabaseError = ({ ExceptionType }: ServerError): boolean =>
  ExceptionType === 'MySql.Data.MySqlClient.MySqlException';

/** What the server says of one row of a save. */
interface EntityError {
  readonly ErrorName: string;
  readonly EntityTypeName: string;
  readonly KeyValues: readonly unknown[];
  readonly PropertyName: string;
  /** What stands in the field by now. */
  readonly Custom?: { readonly stored: unknown };
}

export function entityErrorsOf(error: unknown): readonly EntityError[] {
  const { EntityErrors } = readFailure(error).body as { EntityErrors?: readonly EntityError[] };
  return Array.isArray(EntityErrors) ? EntityErrors : [];
}

/** The server would have taken the save, had nobody else changed the same fields. */
export const isConflict = (error: unknown): boolean => {
  const errors = entityErrorsOf(error);
  return errors.length > 0 && errors.every(({ ErrorName }) => ErrorName === 'changed');
};
