import { HttpFailure } from '../../../kit/http/http.ts';

/** Why the token endpoint refused: a code, and a text or data for it. Both are empty without such an answer. */
export function refusalOf(failure: unknown): { error: string; error_description: string } {
  const answer = failure instanceof HttpFailure ? failure.data : null;
  const { error, error_description } = (answer ?? {}) as Record<string, unknown>;
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  return { error: text(error), error_description: text(error_description) };
}
