import { HttpFailure, addressOfCall, failureOf, noAnswer, tooLate } from './http.ts';

export interface Upload {
  readonly url: string;
  readonly form: FormData;
  readonly headers?: Readonly<Record<string, string>>;
  /** That of an earlier try whose answer never came: the server does nothing twice. */
  readonly requestId?: string;
  readonly timeout?: number;
  readonly signal?: AbortSignal;
  /** Hears the percentage sent. */
  readonly onProgress?: (percentage: number) => void;
}

/** Posts a form and tells how far it is, which `fetch` cannot. Gives the text of the answer. */
export function upload({
  url,
  form,
  headers = {},
  requestId,
  timeout = 0,
  signal,
  onProgress,
}: Upload): Promise<string> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    const fail = (status: number, message: string) => () => reject(new HttpFailure(status, null, message));
    request.open('POST', addressOfCall(url, requestId));
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.timeout = timeout;
    request.upload.onprogress = ({ loaded, total }) => {
      if (total) onProgress?.(Math.floor((100 * loaded) / total));
    };
    request.onerror = fail(0, noAnswer);
    request.onabort = fail(0, 'Envoi annulé');
    request.ontimeout = fail(-1, tooLate);
    request.onload = () => {
      const { status, responseText } = request;
      if (status >= 200 && status < 300) resolve(responseText);
      else reject(failureOf(status, responseText));
    };
    signal?.addEventListener('abort', () => request.abort());
    request.send(form);
  });
}
