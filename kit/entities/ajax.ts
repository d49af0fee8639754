import { type AjaxAdapter, type AjaxConfig, config } from 'breeze-client';
import { HttpFailure, type HttpRequest, type HttpResponse } from '../http/http.ts';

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
    this.send({
      method: request.type ?? 'GET',
      url: request.url,
      params: flat(request.params ?? {}),
      data: request.data,
      headers: request.data ? { 'Content-Type': 'application/json' } : undefined,
    }).then(
      ({ status, data, headers }) => {
        try {
          request.success(answer(status, data, headers));
        } catch (error) {
          request.error(error as Error);
        }
      },
      (error: unknown) => {
        const failure = error instanceof HttpFailure ? error : new HttpFailure(0, null, String(error));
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

/** Lists leave as `ids[0]=…&ids[1]=…`, dates as local times without a zone. */
function flat(params: object): Record<string, string | number | boolean> {
  return Object.fromEntries(
    Object.entries(params).flatMap(([name, value]): [string, string][] =>
      Array.isArray(value) ? value.map((item, index) => [`${name}[${index}]`, item]) : [[name, value]],
    ),
  );
}
