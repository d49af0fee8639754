import { isDatabaseError, isRefusedByDatabase, readFailure, unanswered } from '#kit/requests/failures';
import type { Verdict } from '#kit/requests/requests';
import type { NetworkSettings, SubSettings } from '#kit/requests/networkSettings';

const common = { timeBeforeRetry: 5000, timeBeforelongLoadingMessage: 5000, disable: 0 };

/** In force until the server sends its own. */
export const fallBackSettings: NetworkSettings = {
  defaultTimeout: 10000,
  listOfLongRequest: [
    'C_rapport_visite_liste',
    'suivi_date',
    'rapport_visite_resultat_signature',
    'reglement_detail',
    'rapport_visite_resultat',
    'createFaDates',
    'updateFaDates',
  ].map((url) => ({ url, settings: { timeout: 60000 } })),
  saveChanges: { ...common, timeout: 60000, nbTryBeforeMessage: 2 },
  executeQuery: { ...common, timeout: 20000, nbTryBeforeMessage: 5 },
  http: { ...common, timeout: 10000, nbTryBeforeMessage: 5 },
  online: {
    timeout: -1,
    timeBeforeRetry: 500,
    nbTryBeforeMessage: 20,
    timeBeforelongLoadingMessage: -1,
    disable: 1,
  },
  CurrentError: {
    enabled: false,
    errorMessage: 'Il y a présentement une panne, veuillez réessayer plus tard. S.V.P. Merci',
  },
};

/** One try, and nothing covers the page: for calls whose caller knows what to do without an answer. */
export const quietly = { errorsArePermanent: true, timeBeforelongLoadingMessage: -1 } as const;

/** Milliseconds until a request is given up: addresses have rules of their own, within the limit of the call. */
export function timeoutOf(settings: NetworkSettings, url: string, call: SubSettings): number {
  let timeout = call.timeout || settings.defaultTimeout;
  if (url.includes('breeze/Breeze')) timeout = settings.executeQuery.timeout;
  for (const long of settings.listOfLongRequest) {
    if (url.includes(long.url)) timeout = long.settings.timeout ?? timeout;
  }
  if (url.includes('Breeze/SaveChanges')) timeout = settings.saveChanges.timeout;
  return Math.min(timeout, call.timeout + 5000);
}

/** Calls by which the server writes to people, known here because one that is sent twice cannot be taken back. */
export const reachesPeople = (url: string): boolean =>
  /\/(send\w*|rappelSondage|registerAuto|hophopinvite|email\/changeStatut)(\?|$)/i.test(url);

/** The server has read the request and says no: it will say so again. */
const refusals = [400, 403, 404, 405, 409, 422];

/** The user has to sign in again first. */
export const hasLostSession = (error: unknown): boolean => (error as { status?: number }).status === 401;

/** Why the server refuses, where it has a reason for people: a second try is refused too. */
export function reasonOf(error: unknown): string | undefined {
  const { status, message, data, entityErrors } = error as {
    readonly status?: number;
    readonly message: string;
    readonly data?: { readonly EntityErrors?: unknown };
    /** Of a save that went through the entity client. */
    readonly entityErrors?: readonly { readonly errorMessage: string }[];
  };
  const refusal = entityErrors?.map(({ errorMessage }) => errorMessage).join(' ');
  return refusal || (status === 400 || data?.EntityErrors ? message : undefined);
}

/** What the user has to do again, with the server's reason. */
export function toDoAgain(geste: string, error: unknown): string {
  const reason = reasonOf(error);
  return reason ? `${geste} : ${reason}` : geste;
}

/** What a failed call deserves. `online` is false while the device works on its own: a 401 then says nothing. */
type Judge = (error: unknown, online: boolean) => Verdict;

export const judgeSave: Judge = (error, online) => {
  const { status, body } = readFailure(error);
  if (status === 401) return online ? 'refused' : 'retry';
  if (body.InnerException?.ExceptionType) return isRefusedByDatabase(body) ? 'final' : 'retry';
  return refusals.includes(status) ? 'final' : 'retry';
};

export const judgeQuery: Judge = (error, online) => {
  const { status, message, body } = readFailure(error);
  if (status === 401) return online ? 'refused' : 'retry';
  const unknownColumn = status === 500 && `${message} ${body.ExceptionMessage}`.includes('Unknown column');
  return unknownColumn || refusals.includes(status) ? 'final' : 'retry';
};

interface Kind {
  /** It reaches people, so that a second one must not leave by itself. */
  readonly once?: boolean;
  readonly errorsArePermanent?: boolean;
  /** A server that is ill for a moment must not end the session. */
  readonly ofSession?: boolean;
}

export const judgeHttp =
  ({ once, errorsArePermanent, ofSession }: Kind = {}): Judge =>
  (error, online) => {
    const { status, body } = readFailure(error);
    if (status === 401 && online) return 'refused';
    // A database that gives up half way leaves messages that have gone already.
    if (errorsArePermanent || (once && [...unanswered, 500].includes(status))) return 'final';
    if (isDatabaseError(body)) {
      return body.ExceptionMessage?.includes('Duplicate entry') ? 'final' : 'retry';
    }
    return (status === 500 && !ofSession) || refusals.includes(status) ? 'final' : 'retry';
  };
