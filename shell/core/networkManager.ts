import { ErrorHandler, Injectable, inject } from '@angular/core';
import type { EntityManager, EntityQuery, QueryResult, SaveResult } from 'breeze-client';
import { currentDevice } from '#bridge/device';
import { type HttpRequest, type HttpResponse, addressOfCall, send } from '#kit/http/http';
import { entityCallOf } from '#kit/requests/entityCalls';
import type { Overlay } from '#kit/requests/loading';
import { type Call, Requests, type TokenKeeper } from '#kit/requests/requests';
import { type SubSettings, longRequestOf } from '#kit/requests/networkSettings';
import { AlertService } from './alert.ts';
import { AppConfig } from './config.ts';
import { EventBus } from './eventBus.ts';
import { keepsBack } from './frame.ts';
import { LoadingService } from './loading.ts';
import { defaultSettings, judgeHttp, judgeQuery, judgeSave } from './networkRules.ts';
import { StorageService } from './storage.ts';
import { isExpired } from './token.ts';

export interface NetworkRequest extends HttpRequest, Readonly<Partial<Omit<SubSettings, 'disable'>>> {
  /** Fail after the last try, where others ask the user whether to go on. */
  readonly noRetryDialog?: boolean;
  /** An e-mail or a code leaves for someone: never sent again when the answer stays away. */
  readonly once?: boolean;
  /** Renews or ends the session, and so waits for no new token. */
  readonly ofSession?: boolean;
}

/** The shell's only road to the server: time-outs, retries, and one question for all calls that are stuck. */
@Injectable({ providedIn: 'root' })
export class NetworkManager {
  private readonly alert = inject(AlertService);
  private readonly config = inject(AppConfig);
  private readonly events = inject(EventBus);
  private readonly errors = inject(ErrorHandler);
  private readonly loading = inject(LoadingService);
  private readonly storage = inject(StorageService);

  private readonly hosts = [this.config.environment.apiUrl, this.config.environment.apiUrlForUpload].map(
    originOf,
  );
  private readonly token: TokenKeeper = {
    current: () => this.storage.token(),
    isAboutToExpire: () => !!this.storage.refresh_token() && isExpired(this.storage.token()),
    renew: () => this.renewToken(),
  };
  private readonly requests = new Requests({
    settings: defaultSettings,
    fetchSettings: async () => {
      const url = `${this.config.hostName}api/NetworkManager/getSettings`;
      return (await this.send({ url, timeout: 5000 })).data;
    },
    token: this.token,
    refused: () => {
      if (this.requests.settings.reloadWhenUnauthorized) location.reload();
      else this.events.publish('internal_logout');
    },
    joinsOverlay: true,
    showOverlay: (now) => this.showOverlay(now),
    askRetry: (message, call) => this.askRetry(message, call),
    withLongRequest: (own, { settings }) => ({ ...own, ...settings }),
  });
  /** Given by `AuthService`: one try. */
  renewToken: () => Promise<boolean> = () => Promise.resolve(false);
  private overlay?: () => void;
  private lastSave: Promise<unknown> = Promise.resolve();
  /** Its user works on, and it is tried until it arrives. */
  private isSaveLeft = false;
  private session = new AbortController();
  private farewell: Promise<unknown> = Promise.resolve();

  /** Ends what the session has under way: tried again later, it would go on as the next user's. */
  endSession(): void {
    this.session.abort();
    this.session = new AbortController();
  }

  /** A plain call; a failure is a `HttpFailure`. */
  checkHttp<T = unknown>(request: NetworkRequest): Promise<HttpResponse<T>> {
    const { url, once, noRetryDialog, ofSession } = request;
    const signal = this.withSession(request);
    const { timeout, timeBeforeRetry, nbTryBeforeMessage, timeBeforelongLoadingMessage } = request;
    const call = { ...request, signal, ...(!ofSession && { url: addressOfCall(url) }) };
    return this.requests.execute({
      kind: 'http',
      name: `${request.method ?? 'GET'} ${url}`,
      address: url,
      override: { timeout, timeBeforeRetry, nbTryBeforeMessage, timeBeforelongLoadingMessage },
      noRetryDialog,
      ...this.mannerOf(),
      ofSession,
      run: (settings) => this.send<T>({ ...call, timeout: settings.timeout }),
      judge: (error) => judgeHttp(error, once),
    });
  }

  /** Runs something that reaches the server by itself, up to the number of tries after which users are asked. */
  untilAnswered<T>(run: () => Promise<T>): Promise<T> {
    return this.requests.execute({
      kind: 'http',
      name: 'token',
      ofSession: true,
      noRetryDialog: true,
      run,
      judge: (error) => judgeHttp(error),
    });
  }

  /** A plain call that is tried once, without overlay or question. */
  async sendOnce<T = unknown>(request: HttpRequest): Promise<HttpResponse<T>> {
    if (this.token.isAboutToExpire()) await this.token.renew();
    const { settings } = this.requests;
    const usual = longRequestOf(settings, request.url)?.settings.timeout ?? settings.defaultTimeout;
    return this.send<T>({ timeout: usual, ...request, url: addressOfCall(request.url) });
  }

  /**
   * Tells the server of a sign-out with the credentials of this moment, since the session ends right after it. One call
   * after the other: the end of the session must not overtake what still needs it. A refusal must not start another
   * sign-out. Gives whether the server knows.
   */
  sayGoodbye(request: Omit<HttpRequest, 'headers'>): Promise<boolean> {
    if (!this.storage.token()) return Promise.resolve(false);
    const headers = { ...this.bearer(request.url), ...this.withProfile() };
    const told = this.farewell
      .then(() => this.send({ timeout: 5000, ...request, headers }))
      .then(
        () => true,
        () => false,
      );
    this.farewell = told;
    return told;
  }

  executeQuery(query: EntityQuery, manager: EntityManager): Promise<QueryResult> {
    return manager.executeQuery(query);
  }

  /** Sends every pending change of the manager. Saves go one at a time. */
  saveChanges(manager: EntityManager): Promise<SaveResult> {
    // It waits for the one before: its user must see why.
    this.isSaveLeft = false;
    // A repeated save carries the same tag, by which the server knows what it has stored already.
    const save = () =>
      manager.saveChanges(undefined, manager.saveOptions.using({ tag: crypto.randomUUID() }));
    const saved = this.lastSave.then(save);
    this.lastSave = saved.catch(() => undefined);
    return saved;
  }

  /** For the entity client: a query or a save bundle, tried until it arrives. */
  async sendEntityRequest<T = unknown>(request: HttpRequest): Promise<HttpResponse<T>> {
    const call = entityCallOf(request.url);
    const signal = this.withSession(request);
    const manner = this.mannerOf(call.kind === 'saveChanges');
    await this.checkIfOnline(manner);
    await this.requests.loadSettings();
    return this.requests.execute({
      ...call,
      ...manner,
      run: ({ timeout }) => this.send<T>({ ...request, signal, timeout, headers: this.withProfile(request) }),
      judge: (error) => {
        if (call.kind !== 'saveChanges') return judgeQuery(error);
        this.errors.handleError(error);
        return judgeSave(error);
      },
    });
  }

  /** Waits for a connection, where the server's settings ask for the test. */
  async checkIfOnline(manner: Partial<Manner> = {}): Promise<{ online: true }> {
    if (this.requests.settings.online.disable) return { online: true };
    return this.requests.execute({
      kind: 'online',
      name: 'Check If Online',
      ofSession: true,
      ...manner,
      run: async () => {
        const connected = currentDevice()?.network.connected ?? navigator.onLine;
        if (!connected) throw new Error('Aucune connexion internet');
        return { online: true };
      },
      judge: () => 'retry',
    });
  }

  /**
   * Over the daily work only a save may wait or ask, until its user leaves it to the background. What else a page can't
   * get after a few tries, it tells by itself.
   */
  private mannerOf(isSave = false): Partial<Manner> {
    if (isSave) return { inBackground: () => this.isSaveLeft };
    return keepsBack() ? { isUnseen: true, noRetryDialog: true } : {};
  }

  private withSession({ signal }: HttpRequest): AbortSignal {
    const { signal: session } = this.session;
    return signal ? AbortSignal.any([signal, session]) : session;
  }

  private send<T>(request: HttpRequest): Promise<HttpResponse<T>> {
    return send<T>({ ...request, headers: { ...this.bearer(request.url), ...request.headers } });
  }

  /** The server answers for this profile; without its key, for the user's first one. */
  withProfile({ headers }: Pick<HttpRequest, 'headers'> = {}): Record<string, string> {
    return { privateKey: this.storage.private_key(), ...headers };
  }

  /** The token goes to our own servers only. */
  bearer(url: string): Record<string, string> {
    const token = this.storage.token();
    return token && this.hosts.includes(originOf(url)) ? { Authorization: `Bearer ${token}` } : {};
  }

  private showOverlay(now: Overlay): void {
    const before = this.overlay;
    this.overlay =
      now === 'none'
        ? undefined
        : this.loading.presentTranslated(now === 'loading' ? 'LOADING' : 'NETWORK_RETRYING');
    // A call that starts meanwhile spares the user a flash.
    if (before) setTimeout(before, 250);
  }

  private async askRetry(message = 'INTERNET_CONNECTION_PROBLEM', call: string): Promise<void> {
    const answer = await this.alert.show({
      message,
      buttons: [
        { id: 'retry', text: 'RETRY' },
        { id: 'details', text: 'DETAILS' },
        ...(keepsBack() ? [{ id: 'later', text: 'SAVE_LATER' }] : []),
      ],
    });
    if (answer?.button === 'later') {
      this.isSaveLeft = true;
      this.events.publish('show_work');
    }
    if (answer?.button === 'details') await this.alert.messageConst(call, 'CONTEXT', 'CLOSE');
  }
}

type Manner = Pick<Call<unknown>, 'inBackground' | 'isUnseen' | 'noRetryDialog'>;

const originOf = (url: string): string => new URL(url, location.href).origin;
