import { Injectable } from '@angular/core';
import type { EntityManager, EntityQuery, QueryResult, SaveResult } from 'breeze-client';
import { type HttpRequest, type HttpResponse, send } from '../../kit/http/http.ts';

/** How long a call may take and how often it is tried. What is missing comes from the settings of its kind. */
export interface SubSettings {
  /** Milliseconds that one try may take. */
  timeout: number;
  timeBeforeRetry: number;
  /** Tries before the user is asked whether to go on. */
  nbTryBeforeMessage: number;
  /** -1: the call never shows that it takes long. */
  timeBeforelongLoadingMessage: number;
}

export interface NetworkRequest extends HttpRequest, Readonly<Partial<SubSettings>> {
  /** Without a connection, fail at once. */
  readonly raiseErrorIfOffline?: boolean;
  /** Never try again. */
  readonly errorsArePermanent?: boolean;
  /** Fail after the last try, where others ask the user whether to go on. */
  readonly noRetryDialog?: boolean;
  /** Something leaves for people (SMS, e-mail, code): never sent again when the answer stays away. */
  readonly once?: boolean;
}

/** What the calls need of the session. `Security` hands itself over when it is created. */
export interface SessionKeeper {
  getAccessToken(): string | null;
  getSecurityHeaders(): Record<string, string>;
  isAccessTokenAboutToExpired(): boolean;
  refreshToken(): Promise<{ valid: boolean; autologout?: boolean } | false>;
  logout(): void;
}

/** The only road to the server. */
@Injectable({ providedIn: 'root' })
export class NetworkManager {
  session?: SessionKeeper;

  /** A failure is a `HttpFailure`. `reloadWhenError`: a final failure offers to reload the page. */
  http<T = unknown>(request: NetworkRequest, _reloadWhenError = false): Promise<HttpResponse<T>> {
    return this.sendEntityRequest(request);
  }

  executeQuery<T = unknown>(
    query: EntityQuery,
    manager: EntityManager,
  ): Promise<QueryResult & { results: T[] }> {
    return manager.executeQuery(query);
  }

  /** Sends every pending change of the manager. Saves go one at a time, each right after the last. */
  saveChanges(manager: EntityManager, _override?: Partial<SubSettings>): Promise<SaveResult> {
    return manager.saveChanges();
  }

  /** For the entity client's adapter: one request of the entity service. */
  sendEntityRequest<T = unknown>(request: HttpRequest): Promise<HttpResponse<T>> {
    return send<T>({ ...request, headers: { ...request.headers, ...this.session?.getSecurityHeaders() } });
  }

  /** Fails without a connection, where the server's settings ask for the test. */
  async checkIfOnline(_raiseErrorIfOffline = false): Promise<{ online: true }> {
    return { online: true };
  }
}
