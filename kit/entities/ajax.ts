import { type AjaxAdapter, type AjaxConfig, config } from 'breeze-client';
import { HttpFailure, type HttpRequest, type HttpResponse } from '../http/http.ts';
import { wireText } from '../timing/wire.ts';

export type Send = (request: HttpRequest) => Promise<HttpResponse>;

/** The entity client's requests, sent on the application's own road to the server. */
export class HttpAjax implements AjaxAdapter {
  readonly name = 'http';
  readonly defaultSettings = {};
  private readonly send: Send;

  constructor(send: Send) {
    this.send = send;
  }

  initialize(): void {}

  ajax(request: AjaxConfig): void {
    const answer = (status: number, data: unknown, headers?: Headers) => ({
      config: request,
      status,
      data,
      getHeaders: (name: string) => headers?.get(name) ?? '',
    });
    this.send(asSent(request)).then(
      ({ status, data, headers }) => {
        try {
          request.success(answer(status, data, headers));
        } catch (error) {
          request.error(error as Error);
        }
      },
      (error: unknown) => {
        const failure =
          error instanceof HttpFailure ? error : new HttpFailure(0, null, (error as Error).message);
        request.error({ ...answer(failure.status, failure.data || failure.message), error: failure });
      },
    );
  }

  static register(send: Send): void {
    config.registerAdapter('ajax', function () {
      return new HttpAjax(send);
    } as never);
    config.initializeAdapterInstance('ajax', 'http', true);
  }
}

/** Servers refuse addresses much longer than this. */
const longest = 8000;

function asSent({ type = 'GET', url, params = {}, data }: AjaxConfig): HttpRequest {
  if (type !== 'GET' || url.length <= longest) {
    const headers = data ? { 'Content-Type': 'application/json' } : undefined;
    return { method: type, url, params: flat(params), data, headers };
  }
  // A query with a long condition leaves as a form.
  const [address, query] = url.split('?');
  return { method: 'POST', url: address!, params: flat(params), data: new URLSearchParams(query) };
}

/** Lists leave as `ids[0]=…&ids[1]=…`. */
function flat(params: object): Record<string, string | number | boolean> {
  return Object.fromEntries(
    Object.entries(params).flatMap(([name, value]) =>
      Array.isArray(value)
        ? value.map((item, index) => [`${name}[${index}]`, text(item)])
        : [[name, text(value)]],
    ),
  );
}

const text = (value: string | number | boolean | Date) => (value instanceof Date ? wireText(value) : value);
