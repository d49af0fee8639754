import { learnTime } from '../timing/clock.ts';
import { wireText } from '../timing/wire.ts';

export interface HttpRequest {
  readonly method?: string;
  readonly url: string;
  readonly headers?: Readonly<Record<string, string>>;
  /** Added to the address; empty values are left out. */
  readonly params?: Readonly<Record<string, string | number | boolean | null | undefined>>;
  /** A record leaves as JSON; form data, search parameters, blobs and texts leave as they are. */
  readonly data?: unknown;
  /** Milliseconds. */
  readonly timeout?: number;
  readonly signal?: AbortSignal;
  readonly responseType?: 'json' | 'text' | 'blob';
}

export interface HttpResponse<T = unknown> {
  readonly status: number;
  readonly data: T;
  readonly headers: Headers;
}

/** A call that was not answered with success. `status`: 0 without an answer, -1 after the time-out. */
export class HttpFailure extends Error {
  readonly status: number;
  readonly data: unknown;

  constructor(status: number, data: unknown, message: string) {
    super(message);
    this.status = status;
    this.data = data;
  }
}

/** The caller wants no answer any more. */
export class HttpAborted extends HttpFailure {
  constructor() {
    super(0, null, 'Demande annulée');
  }
}

export const noAnswer = 'Le serveur ne répond pas. Vérifiez la connexion à Internet.';
export const tooLate = "Le serveur n'a pas répondu à temps. Vérifiez la connexion à Internet.";

/** Says whether the device has lost its connection; no request leaves then. The applications set it at their start. */
export const connection = { isCut: (): boolean => false };

/** Refusals that others on the way give too. */
const filtered = [400, 403, 404, 405, 409, 422, 451];

/**
 * The address of one call, also when it is sent again. Browsers repeat a call by themselves when the line breaks before
 * its answer; by the key the server knows it again, and does nothing twice. A header that the server doesn't know could
 * make the browser refuse the call, so the key is a part of the query.
 */
export const addressOfCall = (url: string, requestId: string = crypto.randomUUID()): string =>
  `${url}${url.includes('?') ? '&' : '?'}requestId=${requestId}`;

/** One request, without retries. An answer that is not the JSON it claims to be stays text. */
export async function send<T = unknown>(request: HttpRequest): Promise<HttpResponse<T>> {
  const { method = 'GET', url, headers, params, data, timeout, signal, responseType = 'json' } = request;
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(params ?? {})) {
    if (value !== null && value !== undefined) query.append(name, String(value));
  }
  const plain = isPlain(data);
  const timer = timeout ? AbortSignal.timeout(timeout) : undefined;
  const signals = [signal, timer].filter((s) => s !== undefined);
  const asked = Date.now();
  let answer: Response;
  let body: unknown;
  try {
    if (connection.isCut()) throw new TypeError('No connection');
    answer = await fetch(query.size ? `${url}${url.includes('?') ? '&' : '?'}${query}` : url, {
      method,
      headers: { ...(plain ? { 'Content-Type': 'application/json' } : {}), ...headers },
      body: plain ? JSON.stringify(data, days) : (data as BodyInit | undefined),
      signal: signals.length ? AbortSignal.any(signals) : undefined,
    });
    if (method !== 'GET') learnTime(answer, asked);
    body = responseType === 'blob' && answer.ok ? await answer.blob() : await answer.text();
  } catch {
    if (signal?.aborted) throw new HttpAborted();
    // Older browsers don't tell in their error why a request has ended.
    const late = !!timer?.aborted;
    throw new HttpFailure(late ? -1 : 0, null, late ? tooLate : noAnswer);
  }
  const isPage = answer.headers.get('Content-Type')?.startsWith('text/html');
  // A network's filter refuses with a page of its own: our server has not read the request.
  if (isPage && filtered.includes(answer.status)) throw new HttpFailure(0, null, noAnswer);
  if (!answer.ok) throw failureOf(answer.status, body as string);
  if (typeof body === 'string' && responseType === 'json') body = parsed(body);
  // A hotel's or a proxy's page in place of ours: our server was not reached. It must not be kept as a report either.
  if (responseType !== 'text' && isPage) throw new HttpFailure(0, null, noAnswer);
  return { status: answer.status, data: body as T, headers: answer.headers };
}

/** A refusal in the server's own words, when it gives some. */
export function failureOf(status: number, text: string): HttpFailure {
  const body = parsed(text);
  return new HttpFailure(
    status,
    body,
    messageOf(body) ??
      `Le serveur n'a pas pu répondre à la demande (HTTP ${status}). Réessayez dans un moment.`,
  );
}

/** Days leave as days; JSON would make instants of them. */
function days(this: Record<string, unknown>, name: string, value: unknown): unknown {
  const given = this[name];
  return given instanceof Date && !Number.isNaN(given.getTime()) ? wireText(given) : value;
}

const isPlain = (data: unknown): boolean =>
  data !== undefined &&
  typeof data !== 'string' &&
  !(data instanceof FormData || data instanceof URLSearchParams || data instanceof Blob);

function parsed(text: string): unknown {
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

function messageOf(body: unknown): string | undefined {
  // Some endpoints refuse with a plain text; a page comes from somebody else.
  if (typeof body === 'string') return body.startsWith('<') ? undefined : body;
  if (typeof body !== 'object' || body === null) return undefined;
  const { Message, message, error_description } = body as Record<string, unknown>;
  return [error_description, Message, message].find((text) => typeof text === 'string');
}
