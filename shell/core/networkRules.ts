import { isDatabaseError, isRefusedByDatabase, readFailure, unanswered } from '#kit/requests/failures';
import type { Verdict } from '#kit/requests/requests';
import type { NetworkSettings } from '#kit/requests/networkSettings';

const minute = 60_000;
const patient = { timeout: 10 * minute, nbTryBeforeMessage: 1, timeBeforelongLoadingMessage: -1 };

/** In force until the server sends its own. */
export const defaultSettings: NetworkSettings = {
  defaultTimeout: 10_000,
  saveChanges: {
    timeout: minute,
    timeBeforeRetry: 5000,
    nbTryBeforeMessage: 2,
    timeBeforelongLoadingMessage: 1000,
    disable: 0,
  },
  executeQuery: {
    timeout: 20_000,
    timeBeforeRetry: 5000,
    nbTryBeforeMessage: 5,
    timeBeforelongLoadingMessage: 2000,
    disable: 0,
  },
  http: {
    timeout: 10_000,
    timeBeforeRetry: 5000,
    nbTryBeforeMessage: 5,
    timeBeforelongLoadingMessage: 2000,
    disable: 0,
  },
  online: {
    timeout: -1,
    timeBeforeRetry: 500,
    nbTryBeforeMessage: 20,
    timeBeforelongLoadingMessage: -1,
    disable: 1,
  },
  listOfLongRequest: [
    { url: 'Doc/createNewDoc', settings: { timeout: minute } },
    { url: 'Account/UserExists', settings: { timeout: minute } },
    { url: 'Doc/getDocument', settings: { timeout: minute } },
    { url: 'Doc/duplicateDocEntry', settings: { timeout: minute } },
    { url: 'Doc/notify_doc', settings: { timeout: minute } },
    { url: 'PushNotification/notify_post', settings: { timeout: minute } },
    { url: 'PushNotification/notify_comment', settings: { timeout: minute } },
    { url: 'PushNotification/send_invite', settings: { timeout: minute } },
    { url: 'tolvanex/update', settings: patient },
    { url: 'token', settings: { timeout: minute } },
    { url: 'wallposts', settings: { timeout: minute / 3 } },
    { url: 'deleteAllDrafts', settings: { timeout: minute } },
    { url: 'app/create', settings: { timeout: minute } },
    { url: 'media/UploadMediaFile', settings: { timeout: 5 * minute } },
    { url: 'confirmMulti', settings: { timeout: minute / 2 } },
    { url: 'Doc/SendScrapbookMailToParentToAllChildren', settings: patient },
    { url: 'notification/notifications', settings: patient },
    { url: 'app/delete', settings: patient },
  ],
  reloadWhenUnauthorized: false,
  CurrentError: {
    enabled: false,
    errorMessage: 'Il y a présentement une panne, veuillez réessayer plus tard. S.V.P. Merci',
  },
};

/** The server has read the request and says no: it will say so again. */
const refusals = [400, 403, 404, 405, 409, 422, 500];

export function judgeSave(error: unknown): Verdict {
  const { status, body } = readFailure(error);
  if (status === 401) return 'refused';
  return isRefusedByDatabase(body) || refusals.includes(status) ? 'final' : 'retry';
}

export function judgeQuery(error: unknown): Verdict {
  const { status } = readFailure(error);
  if (status === 401) return 'refused';
  return refusals.includes(status) ? 'final' : 'retry';
}

/** `once`: it reaches people, so that a second one must not leave by itself. */
export function judgeHttp(error: unknown, once = false): Verdict {
  const { status, body } = readFailure(error);
  if (status !== 401 && isDatabaseError(body)) {
    const hopeless = /Duplicate entry|You have an error in your SQL syntax/.test(body.ExceptionMessage ?? '');
    return hopeless || once ? 'final' : 'retry';
  }
  return once && unanswered.includes(status) ? 'final' : judgeQuery(error);
}
