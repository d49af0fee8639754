import { signal } from '@angular/core';
import { pageEnd } from '../page/pageEnd.ts';
import { learnTime } from '../timing/clock.ts';

// Parameters of unknown kind: each hub writes down its own.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Methods = Record<string, (...args: any[]) => unknown>;

/** A hub's methods: those that the server calls here, and those that are called there. */
export interface HubMethods {
  readonly client: Methods;
  readonly server: Methods;
}

export interface HubOptions {
  /** Of the hub server, without a "/" at its end. */
  readonly address: string;
  readonly name: string;
  /** Asked for before every request, so that a renewed token is used at once. */
  readonly credentials: () => Promise<{ readonly token: string; readonly headers: Record<string, string> }>;
  /** Where the device tells: without a network nothing is tried. */
  readonly network?: {
    readonly connected: boolean;
    onChange(handler: (connected: boolean) => void): () => void;
  };
  /** The connection stands, for the first time or again. When this fails, the connection begins anew. */
  readonly onStart?: () => unknown;
  /** The connection failed; a new one follows when this has ended. */
  readonly onError?: (error: unknown) => Promise<unknown> | void;
}

/** What the server tells when it lets a device in; times are in seconds. */
interface Terms {
  readonly ConnectionToken: string;
  readonly KeepAliveTimeout: number;
  readonly DisconnectTimeout: number;
  readonly ConnectionTimeout: number;
  readonly TransportConnectTimeout: number;
}

interface Frame {
  /** Position in the server's messages, and groups that the device belongs to: told again after a cut. */
  readonly C?: string;
  readonly G?: string;
  readonly M?: readonly { readonly H: string; readonly M: string; readonly A: readonly unknown[] }[];
  /** The server ends the connection. */
  readonly D?: 1;
  readonly E?: string;
  /** Milliseconds to wait before the next poll. */
  readonly L?: number;
}

/** One connection to the server. */
interface Link {
  readonly terms: Terms;
  readonly end: AbortSignal;
  transport: 'serverSentEvents' | 'longPolling';
  position?: string;
  groups?: string;
  /** When the server was last heard; 0: the stream is broken. */
  heard: number;
  lost?: boolean;
  stream?: EventSource;
}

const restartDelay = 5000;

/** Ends early when `end` is given up. */
const wait = (ms: number, end?: AbortSignal) =>
  new Promise<void>((resolve) => {
    const done = () => {
      clearTimeout(timer);
      end?.removeEventListener('abort', done);
      resolve();
    };
    const timer = setTimeout(done, ms);
    end?.addEventListener('abort', done);
  });

/**
 * A live connection to one hub, in the classic SignalR 2 protocol: server-sent events, else long polling. From `start`
 * to `stop` it comes back by itself after every cut.
 */
export class Hub<H extends HubMethods> {
  private readonly options: HubOptions;
  private readonly handlers = new Map<string, Set<(...args: unknown[]) => unknown>>();
  private running?: AbortController;
  private link?: Link;
  private invocations = 0;

  readonly connected = signal(false);
  /** When the server was last heard, in milliseconds, from the moment when it is missed; null while all is well. */
  readonly silentSince = signal<number | null>(null);

  constructor(options: HubOptions) {
    this.options = options;
  }

  /** Hears a method that the server calls; the result ends it. */
  on<M extends keyof H['client'] & string>(method: M, handler: H['client'][M]): () => void {
    const name = method.toLowerCase();
    const handlers = this.handlers.get(name) ?? new Set();
    this.handlers.set(name, handlers.add(handler));
    return () => void handlers.delete(handler);
  }

  /** Calls a method of the server and gives its result. */
  async invoke<M extends keyof H['server'] & string>(
    method: M,
    ...args: Parameters<H['server'][M]>
  ): Promise<Awaited<ReturnType<H['server'][M]>>> {
    if (!this.link || !this.connected()) throw new Error(`${this.options.name}: no connection`);
    const data = JSON.stringify({ H: this.options.name, M: method, A: args, I: this.invocations++ });
    type Answer = { R: Awaited<ReturnType<H['server'][M]>>; E?: string };
    const answer = await this.request<Answer>('send', this.link, { data });
    if (answer.E) throw new Error(answer.E);
    return answer.R;
  }

  start(): void {
    if (this.running) return;
    this.running = new AbortController();
    this.miss();
    void this.run(this.running.signal);
  }

  stop(): void {
    this.running?.abort();
    this.running = undefined;
    this.silentSince.set(null);
  }

  private miss(since = Date.now()): void {
    if (this.running) this.silentSince.update((before) => before ?? since);
  }

  private async run(end: AbortSignal): Promise<void> {
    const { network } = this.options;
    while (!end.aborted) {
      const cut = new AbortController();
      const unhear = network?.onChange((connected) => connected || cut.abort()) ?? (() => {});
      pageEnd.addEventListener('abort', unhear);
      try {
        if (network?.connected !== false) await this.connect(AbortSignal.any([end, cut.signal]));
      } catch (error) {
        if (!end.aborted && !cut.signal.aborted) await this.recover(error);
      }
      unhear();
      pageEnd.removeEventListener('abort', unhear);
      await wait(restartDelay, end);
    }
  }

  /** As long as nobody answers, this may fail too: it must not end the tries. */
  private async recover(error: unknown): Promise<void> {
    try {
      await this.options.onError?.(error);
    } catch (failure) {
      console.warn(failure);
    }
  }

  /** Ends when the connection is lost or given up. */
  private async connect(end: AbortSignal): Promise<void> {
    const terms = await this.request<Terms>('negotiate');
    if (end.aborted) return;
    const link: Link = { terms, end, transport: 'serverSentEvents', heard: 0 };
    this.link = link;
    try {
      await this.use(link);
    } finally {
      this.leave(link);
    }
  }

  private async use(link: Link): Promise<void> {
    if (!(await this.openStream('connect', link, link.terms.TransportConnectTimeout))) {
      link.stream?.close();
      link.transport = 'longPolling';
      this.take(link, await this.request('connect', link, {}));
    }
    await this.request('start', link);
    if (link.end.aborted) return;
    this.connected.set(true);
    await this.options.onStart?.();
    if (link.end.aborted) return;
    this.silentSince.set(null);
    await (link.transport === 'longPolling' ? this.poll(link) : this.watch(link));
  }

  private leave(link: Link): void {
    // After `stop` and `start` another connection may stand already.
    if (this.link === link) {
      this.link = undefined;
      this.connected.set(false);
      this.miss();
    }
    link.stream?.close();
    // The server would notice by itself, only later.
    void this.request('abort', link, {}).catch(() => undefined);
  }

  /** True at the first message, false when the stream breaks or nothing comes in time (seconds). */
  private async openStream(command: 'connect' | 'reconnect', link: Link, limit = 5): Promise<boolean> {
    const { token } = await this.options.credentials();
    const address = this.addressOf(command, token, link);
    if (link.end.aborted) return false;
    link.stream?.close();
    const stream = (link.stream = new EventSource(address));
    return new Promise((resolve) => {
      stream.onmessage = ({ data }) => {
        link.heard = Date.now();
        if (data === 'initialized') return;
        this.take(link, JSON.parse(data));
        resolve(true);
      };
      // The browser's own retry would ask for a new connection.
      stream.onerror = () => {
        stream.close();
        if (stream === link.stream) link.heard = 0;
        resolve(false);
      };
      void wait(limit * 1000, link.end).then(() => resolve(false));
    });
  }

  /** Opens the stream again when it breaks or falls silent, for as long as the server keeps the device's place. */
  private async watch(link: Link): Promise<void> {
    const { KeepAliveTimeout, DisconnectTimeout } = link.terms;
    let silentSince = 0;
    while (!link.end.aborted && !link.lost) {
      if (Date.now() - link.heard < KeepAliveTimeout * 1000) {
        if (silentSince) this.silentSince.set(null);
        silentSince = 0;
      } else {
        this.miss(link.heard || undefined);
        silentSince ||= Date.now();
        if (Date.now() - silentSince > DisconnectTimeout * 1000) return;
        if (!(await this.openStream('reconnect', link))) await wait(1500, link.end);
      }
      await wait(500, link.end);
    }
  }

  private async poll(link: Link): Promise<void> {
    const { ConnectionTimeout, DisconnectTimeout } = link.terms;
    let silentSince = 0;
    while (!link.end.aborted && !link.lost) {
      try {
        const position = { messageId: link.position ?? '', ...(link.groups && { groupsToken: link.groups }) };
        const frame = await this.request<Frame>('poll', link, position, ConnectionTimeout + 10);
        if (silentSince) this.silentSince.set(null);
        silentSince = 0;
        this.take(link, frame);
        if (frame.L) await wait(frame.L, link.end);
      } catch {
        this.miss();
        silentSince ||= Date.now();
        if (Date.now() - silentSince > DisconnectTimeout * 1000) return;
        await wait(2000, link.end);
      }
    }
  }

  private take(link: Link, { C, G, M = [], D, E }: Frame): void {
    if (link.end.aborted) return;
    link.position = C ?? link.position;
    link.groups = G ?? link.groups;
    if (D || E) link.lost = true;
    for (const { H, M: method, A } of M) {
      if (H.toLowerCase() !== this.options.name.toLowerCase()) continue;
      for (const handler of this.handlers.get(method.toLowerCase()) ?? []) {
        try {
          handler(...A);
        } catch (error) {
          console.error(error);
        }
      }
    }
  }

  private async request<T>(
    command: string,
    link?: Link,
    form?: Record<string, string>,
    limit = 20,
  ): Promise<T> {
    const { token, headers } = await this.options.credentials();
    const timeout = AbortSignal.timeout(limit * 1000);
    const asked = Date.now();
    const answer = await fetch(this.addressOf(command, token, link), {
      headers,
      cache: 'no-store',
      signal: link && command !== 'abort' ? AbortSignal.any([link.end, timeout]) : timeout,
      ...(form && { method: 'POST', body: new URLSearchParams(form) }),
    });
    // After a sleep it is often the first to answer.
    if (!link) learnTime(answer, asked);
    if (!answer.ok) throw new Error(`${this.options.name}: ${command} ${answer.status}`);
    return answer.json() as Promise<T>;
  }

  private addressOf(command: string, token: string, link?: Link): string {
    const query = new URLSearchParams({
      clientProtocol: '2.1',
      connectionData: JSON.stringify([{ name: this.options.name.toLowerCase() }]),
      access_token: token,
    });
    if (link) {
      query.set('transport', link.transport);
      query.set('connectionToken', link.terms.ConnectionToken);
    }
    if (command === 'reconnect') {
      query.set('messageId', link?.position ?? '');
      if (link?.groups) query.set('groupsToken', link.groups);
    }
    return `${this.options.address}/signalr/${command}?${query}`;
  }
}
