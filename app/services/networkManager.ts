import { Injectable, Injector, inject, untracked } from '@angular/core';
import type {
  SaveOptions as BundleOptions,
  Entity,
  EntityManager,
  EntityQuery,
  QueryResult,
  SaveResult,
} from 'breeze-client';
import { currentDevice } from '#bridge/device';
import type { BundleRow } from '#kit/entities/bundles';
import { type HttpRequest, type HttpResponse, addressOfCall, send } from '#kit/http/http';
import { entityCallOf } from '#kit/requests/entityCalls';
import { isBreakdown, isConflict, readFailure, unanswered } from '#kit/requests/failures';
import type { Overlay } from '#kit/requests/loading';
import { Requests, type TokenKeeper } from '#kit/requests/requests';
import type { NetworkSettings, SubSettings } from '#kit/requests/networkSettings';
import { type Place, Turns } from '#kit/requests/turns';
import { wait } from '#kit/timing/wait';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { ConfirmDialog } from '../common/confirmDialog.ts';
import { events } from '../common/events.ts';
import { Navigation } from '../common/navigation.ts';
import { Database } from './database.ts';
import {
  fallBackSettings,
  judgeHttp,
  judgeQuery,
  judgeSave,
  reachesPeople,
  timeoutOf,
} from './networkRules.ts';
import type { Suite } from './unsent/unsent.ts';

export interface NetworkRequest extends HttpRequest, Readonly<Partial<SubSettings>> {
  /** Without a connection, fail at once. */
  readonly raiseErrorIfOffline?: boolean;
  /** Never try again. */
  readonly errorsArePermanent?: boolean;
  /** Fail after the last try, where others ask the user whether to go on. */
  readonly noRetryDialog?: boolean;
  /** The page is of use without the answer: a lost network does not cover it while this is tried again. */
  readonly isUnseen?: boolean;
  /**
   * Something leaves for people (SMS, e-mail, code): never sent again when the answer stays away.
   * True by itself for the addresses that are known to do so.
   */
  readonly once?: boolean;
  /** Renews or ends the session, and so waits for no new token. */
  readonly ofSession?: boolean;
}

/** How a query is asked. */
export interface QueryOptions {
  /**
   * The user waits for nothing: no overlay and no question, and it is tried until it arrives. `onCards`: as long as she
   * is at attendance.
   */
  readonly inBackground?: boolean | 'onCards';
  /** Fail after the last try, where others ask the user whether to go on. */
  readonly noRetryDialog?: boolean;
}

export interface SaveOptions extends Partial<SubSettings>, Pick<QueryOptions, 'noRetryDialog'> {
  /** Sends these entities alone; every other change goes on waiting. */
  readonly only?: readonly object[];
  /** Rows that somebody else has deleted meanwhile are named and given up: they don't hold up the others. */
  readonly withoutDeleted?: boolean;
  /** The user goes on meanwhile: nothing covers the page or asks, and it is tried until it arrives. */
  readonly inBackground?: boolean;
  /** Names the action for its user; the device keeps it until the server has answered. */
  readonly geste?: string;
  /** What the server is asked once it has the rows. */
  readonly puis?: Suite;
  /** The page that left these rows behind: what this one saves never waits for them once they are stuck. */
  readonly origin?: string;
  /** Its user isn't here: nobody can choose between her words and those of somebody else. */
  readonly ofColleague?: boolean;
  /** True once nobody wants it any more: it is not tried again. */
  readonly isDropped?: () => boolean;
  /** By which the server knows the bundle again; without it, a new one. */
  readonly tag?: string;
  /** The bundle leaves with what has changed until now. */
  readonly onLeave?: () => void;
}

/** A save from the moment when it is asked for. */
interface Save extends Place {
  readonly options: SaveOptions;
  /** Tries that broke down on the server. */
  breakdowns: number;
}
/** Milliseconds for which somebody who got no answer may ask again, and mean the same. */
const secondTry = 5 * 60_000;
/** Breakdowns after which a save in the background lets others pass. */
const patience = 3;

/** What the calls need of the session. `Security` hands itself over when it is created. */
interface SessionKeeper {
  getAccessToken(): string | null;
  getSecurityHeaders(): Record<string, string>;
  isAccessTokenAboutToExpired(): boolean;
  refreshToken(): Promise<{ readonly valid: boolean; readonly autologout?: boolean } | false>;
  logout(): void;
}

/** Another save may have taken it along, or it was taken back. */
function isChanged(entity: object): boolean {
  const { entityState } = (entity as Entity).entityAspect;
  return !entityState.isUnchanged() && !entityState.isDetached();
}
/** What happened to one person stays in order, also where the rows differ: an absence, then the arrival after all. */
const subjectsOf = (rows: readonly object[]): readonly unknown[] =>
  rows.flatMap((row) => {
    const { personne_id, date_read } = row as { personne_id?: string | null; date_read?: unknown };
    // Who has read something is not whom it is about.
    return [row, (!date_read && personne_id) || row];
  });

const nothingSaved: SaveResult = { entities: [], keyMappings: [], deletedKeys: [] };

const overlayEvents = {
  loading: { start: events.networkLongLoadingStart, stop: events.networkLongLoadingStop },
  problem: { start: events.networkProblemStart, stop: events.networkProblemStop },
} as const;

/** The only road to the server. */
@Injectable({ providedIn: 'root' })
export class NetworkManager {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly database = inject(Database);
  private readonly navigation = inject(Navigation);
  private readonly injector = inject(Injector);
  private readonly requests = new Requests({
    settings: fallBackSettings,
    fetchSettings: () => this.fetchSettings(),
    token: this.tokenKeeper(),
    refused: () => this.session?.logout(),
    showOverlay: (now, before) => this.showOverlay(now, before),
    askRetry: (message, call) => this.askRetry(message, call),
    withLongRequest: (own, { settings }) => ({ ...own, timeout: settings.timeout }),
  });
  private readonly turns = new Turns();
  /** The save whose bundle leaves now. */
  private leaving?: Save;
  /** How the query that leaves now is asked. */
  private asking: QueryOptions = {};
  /** Saves that a user waits for, behind others. */
  private awaited = 0;
  private reloadDialog?: Promise<void>;
  /** The last call that leaves once and got no answer: its user sends it again, and the server knows it. */
  private unheard?: { readonly words: string; readonly requestId: string; readonly at: number };

  session?: SessionKeeper;
  /** A save is on its way: what others saved waits until it has arrived. */
  readonly isSaving = this.turns.isTaken.asReadonly();

  /** A failure is a `HttpFailure`. `reloadWhenError`: a final failure offers to reload the page. */
  async http<T = unknown>(request: NetworkRequest, reloadWhenError = false): Promise<HttpResponse<T>> {
    await this.checkIfOnline(request.raiseErrorIfOffline);
    const {
      url,
      once = reachesPeople(url),
      errorsArePermanent,
      noRetryDialog,
      isUnseen,
      ofSession,
    } = request;
    const judge = judgeHttp({ once, errorsArePermanent, ofSession });
    const verdictOf = (error: unknown) => judge(error, this.database.isOnline());
    const { timeout, timeBeforeRetry, nbTryBeforeMessage, timeBeforelongLoadingMessage } = request;
    const words = once && typeof request.data === 'object' ? JSON.stringify([url, request.data]) : '';
    const { unheard } = this;
    const isAgain = !!words && unheard?.words === words && Date.now() < unheard.at + secondTry;
    const requestId = isAgain ? unheard.requestId : crypto.randomUUID();
    const call = ofSession ? request : { ...request, url: addressOfCall(url, requestId) };
    const answer = this.requests.execute({
      kind: 'http',
      name: `checkHttp ${url}`,
      address: url,
      override: { timeout, timeBeforeRetry, nbTryBeforeMessage, timeBeforelongLoadingMessage },
      noRetryDialog,
      isUnseen,
      isTriedOnce: errorsArePermanent,
      inBackground: noRetryDialog || ofSession ? undefined : this.isLeftForCards(),
      ofSession,
      run: (settings) => this.send<T>(call, settings),
      judge: verdictOf,
    });
    if (words) {
      this.unheard = undefined;
      answer.catch((error: unknown) => {
        if (unanswered.includes(readFailure(error).status))
          this.unheard = { words, requestId, at: Date.now() };
      });
    }
    if (reloadWhenError)
      answer.catch((error: unknown) => verdictOf(error) === 'final' && this.loadingErrorDialog());
    return answer;
  }

  /** What the server answers to a call below `api/`; with `data` it is a POST. */
  async ask<T = unknown>(path: string, request: Omit<NetworkRequest, 'url'> = {}): Promise<T> {
    const method = request.data === undefined ? 'GET' : 'POST';
    return (await this.http<T>({ method, ...request, url: config.getApiUrl + path })).data;
  }

  executeQuery(query: EntityQuery, manager: EntityManager, options: QueryOptions = {}): Promise<QueryResult> {
    this.asking = options;
    try {
      return manager.executeQuery(query); // sends the request before it returns
    } finally {
      this.asking = {};
    }
  }

  /** Sends the pending changes of the manager, or some of them. */
  saveChanges(manager: EntityManager, options: SaveOptions = {}): Promise<SaveResult> {
    return this.inTurn(options, async () => {
      const rows = options.only ?? this.changesBeside(manager);
      const entities = rows?.filter(isChanged) as Entity[] | undefined;
      if (entities?.length === 0) return nothingSaved;
      options.onLeave?.();
      // A repeated save carries the same tag, by which the server knows what it has stored already.
      const tag = options.tag || manager.saveOptions.tag || crypto.randomUUID();
      // The library's own `using` changes the options of all managers: the next save would pass for this one.
      const tagged: BundleOptions = Object.create(manager.saveOptions, {
        tag: { value: tag, enumerable: true },
      });
      return manager.saveChanges(entities, tagged);
    });
  }

  /** All changes but those at which the server breaks down: the others would fail with them. */
  private changesBeside(manager: EntityManager): readonly object[] | undefined {
    const held = new Set(this.turns.held().flatMap(({ about = [] }) => about));
    return held.size ? manager.getChanges().filter((row) => !held.has(row)) : undefined;
  }

  /**
   * Saves go one at a time, each right after the last. `save` sends its bundle before it returns. One in the background
   * at which the server breaks down again and again lets those pass that have nothing to do with it.
   */
  async inTurn<T>(options: SaveOptions, save: () => Promise<T>): Promise<T> {
    if (!options.inBackground) this.awaited++;
    const { only, origin } = options;
    const place: Save = { about: only && subjectsOf(only), origin, options, breakdowns: 0 };
    this.turns.join(place);
    await this.turns.take(place);
    if (!options.inBackground) this.awaited--;
    this.leaving = place;
    try {
      return await save();
    } finally {
      this.turns.leave(place);
    }
  }

  /** Runs at once, or when the save that is on its way has arrived: before the next one leaves. */
  betweenSaves(work: () => void): void {
    this.turns.betweenTurns(work);
  }

  /** For the entity client's adapter: a query or a save bundle, tried until it arrives. */
  async sendEntityRequest<T = unknown>(request: HttpRequest): Promise<HttpResponse<T>> {
    const call = entityCallOf(request.url);
    const isSave = call.kind === 'saveChanges';
    const save = isSave ? this.leaving : undefined;
    const { inBackground: isUnseen, noRetryDialog } = save?.options ?? this.asking;
    const isLeftForCards = this.isLeftForCards(isUnseen === 'onCards');
    // Who waits for a save behind this one must see what holds it up.
    const inBackground = () =>
      isSave ? !!isUnseen && !this.awaited : isUnseen === true || (!noRetryDialog && isLeftForCards());
    // In the background a call is tried until it arrives, whatever is the matter.
    if (!inBackground()) await this.checkIfOnline();
    await this.requests.loadSettings();
    for (let sent = request; ;) {
      try {
        return await this.requests.execute({
          ...call,
          override: save?.options,
          noRetryDialog,
          inBackground,
          run: (settings) => (save ? this.sendSave<T>(save, sent, settings) : this.send<T>(sent, settings)),
          judge: (error) =>
            save?.options.isDropped?.()
              ? 'final'
              : (isSave ? judgeSave : judgeQuery)(error, this.database.isOnline()),
        });
      } catch (error) {
        const data = await this.settled(error, sent.data, save);
        if (!data) throw error;
        sent = { ...sent, data };
      }
    }
  }

  /** Somebody else has written at the same place: the bundle as the user wants it, while other saves go on. */
  private async settled(error: unknown, data: unknown, save?: Save): Promise<unknown> {
    if (!save || save.options.ofColleague || !isConflict(error)) return undefined;
    this.turns.stepAside(save);
    const { Conflicts } = await import('./conflicts/conflicts.ts');
    const bundle = (typeof data === 'string' ? JSON.parse(data) : data) as { entities: readonly BundleRow[] };
    const entities = await this.injector.get(Conflicts).settle(error, bundle.entities);
    const chosen = entities && { ...bundle, entities };
    return typeof data === 'string' ? chosen && JSON.stringify(chosen) : chosen;
  }

  /**
   * Whether the user has gone to attendance since: what another screen wanted must not stand between her and the children
   * who arrive.
   */
  private isLeftForCards(isBesideThem = false): () => boolean {
    const opened = untracked(this.navigation.current);
    return () => {
      const current = untracked(this.navigation.current);
      return (isBesideThem || current !== opened) && current.route.name === 'presence';
    };
  }

  private async sendSave<T>(
    save: Save,
    request: HttpRequest,
    settings: SubSettings,
  ): Promise<HttpResponse<T>> {
    // Together, those that are stuck ask no more often than one alone: the server itself may be ill.
    const pause = this.awaited ? 0 : settings.timeBeforeRetry * this.turns.stuckBeside(save);
    if (pause) await wait(pause);
    await this.turns.take(save);
    try {
      if (save.options.isDropped?.()) throw new Error('Nobody wants it any more.');
      return await this.send<T>(request, settings);
    } catch (error) {
      const isStuck = isBreakdown(error) && ++save.breakdowns >= (this.awaited ? 1 : patience);
      if (isStuck && save.options.inBackground) this.turns.stepAside(save);
      throw error;
    }
  }

  /** Runs something that reaches the server by itself, again and again until it does; the user is asked as for any call. */
  untilAnswered<T>(run: () => Promise<T>): Promise<T> {
    return this.requests.execute({
      kind: 'http',
      name: 'refreshToken',
      ofSession: true,
      run,
      judge: () => 'retry',
    });
  }

  /** Waits for a connection, where the server's settings ask for the test. */
  async checkIfOnline(raiseErrorIfOffline = false): Promise<{ online: true }> {
    if (this.requests.settings.online.disable) return { online: true };
    return this.requests.execute({
      kind: 'online',
      name: 'offline',
      ofSession: true,
      noRetryDialog: true,
      override: { timeBeforelongLoadingMessage: -1 },
      run: async () => {
        const connected = currentDevice()?.network.connected ?? navigator.onLine;
        if (!connected) throw new Error('Aucune connexion internet');
        return { online: true };
      },
      judge: () => (raiseErrorIfOffline ? 'final' : 'retry'),
    });
  }

  /** After a final failure: offers to reload the page. */
  loadingErrorDialog(): void {
    this.reloadDialog ??= this.askReload().finally(() => (this.reloadDialog = undefined));
  }

  /** Queries and saves wait for the server's settings; who knows that some will follow asks early. */
  loadSettings(): Promise<void> {
    return this.requests.loadSettings();
  }

  /** Holds all calls back until `unlockAllCall`, but for those that renew or end the session. */
  lockAllCall(): void {
    this.requests.lockAll();
  }

  unlockAllCall(): void {
    this.requests.unlockAll();
  }

  getSettings(): NetworkSettings {
    return this.requests.settings;
  }

  private async send<T>(request: HttpRequest, settings: SubSettings): Promise<HttpResponse<T>> {
    const answer = await send<T>({
      ...request,
      headers: { ...request.headers, ...this.session?.getSecurityHeaders() },
      timeout: timeoutOf(this.requests.settings, request.url, settings),
    });
    // What a change has set off, and its user may not expect.
    const notice = answer.headers.get('x-notice');
    if (notice) void this.confirmDialog.show({ message: decodeURIComponent(notice), okLabel: 'OK' });
    return answer;
  }

  private async fetchSettings(): Promise<unknown> {
    const url = `${config.getApiUrl}NetworkManager/getSettings`;
    const { data } = await send({ url, headers: this.session?.getSecurityHeaders(), timeout: 5000 });
    return data;
  }

  private tokenKeeper(): TokenKeeper {
    return {
      current: () => this.session?.getAccessToken() ?? null,
      isAboutToExpire: () =>
        this.database.isOnline() && (this.session?.isAccessTokenAboutToExpired() ?? false),
      renew: async () => {
        const result = await this.session?.refreshToken();
        if (result && !result.valid && result.autologout) this.session?.logout();
        return !!result && result.valid;
      },
    };
  }

  private showOverlay(now: Overlay, before: Overlay): void {
    if (now !== 'none') this.common.broadcast(overlayEvents[now].start);
    if (before !== 'none') this.common.broadcast(overlayEvents[before].stop);
  }

  private async askRetry(message = 'Problème de connexion à internet.', call: string): Promise<void> {
    const answer = await this.confirmDialog.show({
      title: 'Confirmation',
      message,
      okLabel: 'Réessayer',
      otherLabel: 'Détail',
      other2Label: this.database.canReturn() ? 'Mode hors-connexion' : undefined,
    });
    if (answer === 'other2') await this.database.returnToCopies();
    if (answer === 'other') await this.confirmDialog.show({ title: 'Message', message: call, okLabel: 'OK' });
  }

  private async askReload(): Promise<void> {
    const { LoadingError } = await import('./modal/loadingError.ts');
    await this.common.showUibModal(LoadingError, undefined, { box: true });
  }
}
