import { HttpAborted } from '../http/http.ts';
import { wait } from '../timing/wait.ts';
import { isBreakdown } from './failures.ts';
import { Loading, type Overlay } from './loading.ts';
import {
  type CallKind,
  type LongRequest,
  type NetworkSettings,
  type SubSettings,
  longRequestOf,
  tuned,
  withOverride,
} from './networkSettings.ts';

/** refused: the session is not accepted. final: trying again changes nothing. */
export type Verdict = 'refused' | 'final' | 'retry';

export interface Call<T> {
  readonly kind: CallKind;
  /** Told to the user who asks which call is stuck. */
  readonly name: string;
  /** What the list of long requests is compared with. */
  readonly address?: string;
  /** One try. */
  readonly run: (settings: SubSettings) => Promise<T>;
  readonly judge: (error: unknown) => Verdict;
  readonly override?: Partial<SubSettings>;
  /** Renews or ends the session: waits for no token and asks for none. */
  readonly ofSession?: boolean;
  readonly noRetryDialog?: boolean;
  /** Its caller knows what to do without an answer: a first failure ends it, also that of the session's renewal. */
  readonly isTriedOnce?: boolean;
  /** Nothing covers the page while it takes long or is tried again. */
  readonly isUnseen?: boolean;
  /** While true, nobody waits for it: it shows nothing, asks nothing, and is tried until it arrives. */
  readonly inBackground?: () => boolean;
}

/** The token of an application that renews it between calls. */
export interface TokenKeeper {
  current(): string | null;
  isAboutToExpire(): boolean;
  /** One try. False: there is no new token. Rejects while the server can't be reached. */
  renew(): Promise<boolean>;
}

export interface RequestsHost {
  readonly settings: NetworkSettings;
  fetchSettings(): Promise<unknown>;
  readonly token?: TokenKeeper;
  /** The server refuses the session for good. */
  refused(): void;
  showOverlay(now: Overlay, before: Overlay): void;
  /** A call that starts while the overlay shows keeps it up. */
  readonly joinsOverlay?: boolean;
  /** Ends when the user wants to try again. `call` is the name of the call that is stuck. */
  askRetry(message: string | undefined, call: string): Promise<void>;
  /** The call's own settings, given the entry of the list of long requests that it matches. */
  withLongRequest(own: Partial<SubSettings> | undefined, long: LongRequest): Partial<SubSettings>;
}

/** Brings calls to their end: fresh token, time-outs, retries, and one question to the user for all that are stuck. */
export class Requests {
  settings: NetworkSettings;
  private readonly host: RequestsHost;
  private readonly loading: Loading;
  private settingsLoad?: Promise<void>;
  private renewal?: Promise<boolean>;
  private question?: Promise<void>;
  private open?: () => void;
  private lock?: Promise<void>;

  constructor(host: RequestsHost) {
    this.host = host;
    this.settings = host.settings;
    this.loading = new Loading((now, before) => host.showOverlay(now, before), host.joinsOverlay);
  }

  /** Asks the server once for its settings, and again after each question to the user. Never fails. */
  loadSettings(): Promise<void> {
    return (this.settingsLoad ??= this.host.fetchSettings().then(
      (answer) => void (this.settings = tuned(this.settings, answer)),
      () => console.warn('The network settings of the server are missing: the present ones stay.'),
    ));
  }

  /** All calls wait until `unlockAll`, but for those of the session. */
  lockAll(): void {
    this.lock ??= new Promise((resolve) => (this.open = resolve));
  }

  unlockAll(): void {
    this.open?.();
    this.lock = undefined;
  }

  async execute<T>(call: Call<T>): Promise<T> {
    const progress = this.loading.follow();
    const { token } = this.host;
    let renewed = false;
    let isAskedAgain = false;
    try {
      for (let tries = 1; ; tries++) {
        const settings = this.settingsOf(call);
        if (!call.isUnseen && !call.inBackground?.())
          progress.slowAfter(settings.timeBeforelongLoadingMessage);
        let used: string | null | undefined;
        let isUnsent = true;
        try {
          // A renewal that fails for the moment is a failed try of this call, and so as quiet as the call itself.
          if (this.lock && !call.ofSession) await this.lock;
          if (token?.isAboutToExpire() && !call.ofSession) await this.renew(token);
          used = token?.current();
          isUnsent = false;
          return await call.run(settings);
        } catch (error) {
          if (error instanceof HttpAborted) throw error;
          const unreached = call.isTriedOnce ? 'final' : 'retry';
          let verdict = isUnsent ? unreached : call.judge(error);
          if (verdict === 'refused' && token && !call.ofSession && !renewed) {
            // The token may have expired on the way, or another call has renewed it since.
            const isRenewed = token.current() !== used || (await this.renew(token).catch(() => null));
            renewed = isRenewed !== null;
            if (isRenewed) continue;
            if (isRenewed === null) verdict = unreached;
          }
          if (verdict === 'refused') this.host.refused();
          if (verdict === 'retry' && call.inBackground?.()) {
            progress.end(); // who waited for it has gone on
            await wait(settings.timeBeforeRetry);
            continue;
          }
          const stuck = tries >= settings.nbTryBeforeMessage;
          // The network is there, and the server breaks down at this very call: nobody must be held by it for good.
          const isHopeless = isAskedAgain && !call.ofSession && isBreakdown(error);
          if (verdict !== 'retry' || (stuck && (call.noRetryDialog || isHopeless))) throw error;
          if (stuck || this.question) {
            isAskedAgain ||= stuck;
            await this.ask(call.name, isBreakdown(error));
            tries = 0;
          } else {
            if (!call.isUnseen) progress.retry();
            await wait(settings.timeBeforeRetry);
          }
        }
      }
    } finally {
      progress.end();
    }
  }

  private settingsOf(call: Call<unknown>): SubSettings {
    const long = call.address === undefined ? undefined : longRequestOf(this.settings, call.address);
    const own = long ? this.host.withLongRequest(call.override, long) : call.override;
    return withOverride(this.settings[call.kind], own);
  }

  /** One renewal serves all calls that need it. */
  private renew(token: TokenKeeper): Promise<boolean> {
    return (this.renewal ??= token.renew().finally(() => (this.renewal = undefined)));
  }

  /** One question serves all calls that are stuck; they go on together. */
  private ask(name: string, isBroken: boolean): Promise<void> {
    return (this.question ??= this.retryAnswer(name, isBroken).finally(() => (this.question = undefined)));
  }

  /** `isBroken`: the network is there, and nobody need look after it. */
  private async retryAnswer(name: string, isBroken: boolean): Promise<void> {
    const { enabled, errorMessage } = this.settings.CurrentError;
    this.loading.hide(true);
    try {
      await this.host.askRetry(enabled || isBroken ? errorMessage : undefined, name);
    } catch {
      // The dialog itself may not load without a connection.
      this.loading.hide(false);
      await wait(5000);
    }
    this.loading.hide(false);
    this.settingsLoad = undefined;
    await this.loadSettings();
  }
}
