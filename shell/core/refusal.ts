import { HttpFailure } from '#kit/http/http';

/** The server's reason for a refusal, which a second try would get again; else the translation key of what has failed. */
export const whyFailed = (failure: unknown, key: string): string =>
  failure instanceof HttpFailure && failure.status === 400 ? failure.message : key;

/** Why the token endpoint refused: a code, and a text or data for it. Both are empty without such an answer. */
export function refusalOf(failure: unknown): { error: string; error_description: string } {
  const answer = failure instanceof HttpFailure ? failure.data : null;
  const { error, error_description } = (answer ?? {}) as Record<string, unknown>;
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  return { error: text(error), error_description: text(error_description) };
}

/** Keeps, of a text with parts for several languages (`<locale=fr-CA>…</locale>`), what the language reads. */
function keepOnlyLocalMessage(text: string, locale = 'fr-CA'): string {
  return text.replace(/<locale=([^>]*)>([\s\S]*?)<\/locale>/g, (_, tag: string, part: string) =>
    tag === locale ? part : '',
  );
}

/** What tells the user of a refusal; a translation key unless the server has sent a text. */
export function messageOf(failure: unknown): string {
  const { error, error_description } = refusalOf(failure);
  if (error === 'otp_error') return 'OTP_ERROR_MESSAGE';
  const description = keepOnlyLocalMessage(error_description);
  if (description) return description;
  if (error === 'invalid_grant') return 'USER_PASSWORD_ERROR';
  if (error === 'email_not_confirmed') return 'CONFIRM_EMAIL_SENT';
  if (error === 'email_blocked' || error.includes('no_user_allows_from_this_ip')) return 'EMAIL_BLOCKED';
  const unanswered = failure instanceof HttpFailure && failure.status <= 0;
  return unanswered ? 'NETWORK_UNREACHABLE' : 'SERVER_UNEXPECTED_ANSWER';
}
