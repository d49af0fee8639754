import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { withRoles } from '../accounts/profiles.ts';
import { check, parsed } from '../check.ts';
import type { Databases } from '../databases.ts';
import { Refusal } from '../errors.ts';
import { holdersOnly, isOpen, providersToo, sessionOf, type Session } from '../session.ts';

/** Who invokes a hub's method. */
export interface Caller {
  readonly user: Session;
  /** Calls a method of this one device. */
  call(method: string, ...args: unknown[]): void;
  /** From now on the device hears what a hub tells on request. */
  listen(): void;
}

export interface Method {
  /** For whom it is, as for other calls: employees who hold one of these roles, */
  readonly roles: readonly [number, ...number[]];
  /** and the providers of home daycares who hold one, for their own homes. */
  readonly homes?: true;
  run(caller: Caller, ...args: unknown[]): unknown;
}

export interface Hub {
  readonly name: string;
  /** Tells a device nothing before one of the methods has called `listen`: what was missed must come first. */
  readonly onRequest?: true;
  readonly methods: Readonly<Record<string, Method>>;
}

interface Message {
  readonly number: number;
  readonly content: { readonly H: string; readonly M: string; readonly A: readonly unknown[] };
}

interface Connection {
  readonly id: string;
  readonly user: Session;
  readonly hubs: ReadonlySet<string>;
  /** Those of its hubs that tell it something. */
  readonly heard: Set<string>;
  /** What a device has not confirmed yet: it asks for it again after a cut. */
  messages: Message[];
  /** The last message that is no longer kept. */
  dropped: number;
  sent: number;
  /** Its invocations by their number: a browser may send one again by itself. */
  readonly invocations: Map<string, Promise<object>>;
  stream?: ServerResponse;
  poll?: () => void;
  ending?: NodeJS.Timeout;
}

/** In seconds; devices learn them when they connect. */
const times = { keepAlive: 10, disconnect: 20, poll: 60 };
/** Messages that a device can still ask for after a cut. */
const mostKept = 500;
/**
 * Bytes that wait for a device which reads nothing, such as a tablet that sleeps with its stream open. The messages of a
 * whole day, which one on a slow network still reads, are fewer.
 */
const mostUnread = 10_000_000;
/** Open pages of one user, on all her devices: a house may share one account on thirty tablets. */
const mostOpen = 100;
const lost = { E: "La connexion n'existe plus." };

/** The server's side of the classic SignalR 2 protocol, over server-sent events or long polling. */
export class HubServer {
  readonly #databases: Databases;
  readonly #hubs: ReadonlyMap<string, Hub>;
  readonly #connections = new Map<string, Connection>();
  readonly #beat: NodeJS.Timeout;
  #numbers = 0;

  constructor(databases: Databases, hubs: readonly Hub[]) {
    this.#databases = databases;
    this.#hubs = new Map(hubs.map((hub) => [hub.name.toLowerCase(), hub]));
    this.#beat = setInterval(() => {
      for (const { stream } of this.#connections.values()) stream?.write('data: {}\n\n');
    }, times.keepAlive * 1000).unref();
  }

  /** Calls a method on every connected device whose user fits. */
  send(hub: string, method: string, args: readonly unknown[], to: (user: Session) => boolean): void {
    this.tell(hub, method, (user) => (to(user) ? args : undefined));
  }

  /** The same, with what is for each user; nothing for some. */
  tell(hub: string, method: string, argsFor: (user: Session) => readonly unknown[] | undefined): void {
    // However many pages somebody has open, what she may hear is found out once.
    const known = new Map<string, readonly unknown[] | undefined>();
    for (const connection of this.#connections.values()) {
      if (!connection.heard.has(hub.toLowerCase())) continue;
      const { key } = connection.user;
      if (!known.has(key)) known.set(key, argsFor(this.#userOf(connection)));
      const args = known.get(key);
      if (!args) continue;
      // A device that was signed out or blocked hears no more, however long its stream has been open.
      if (isOpen(this.#databases.common, connection.user)) this.#push(connection, hub, method, args);
      else this.#end(connection);
    }
  }

  /** How many devices listen to a hub whose user fits. */
  listening(hub: string, who: (user: Session) => boolean): number {
    const all = [...this.#connections.values()];
    return all.filter((one) => one.heard.has(hub.toLowerCase()) && who(this.#userOf(one))).length;
  }

  close(): void {
    clearInterval(this.#beat);
    for (const connection of this.#connections.values()) this.#end(connection);
  }

  addRoutes(app: FastifyInstance): void {
    const base = '/signalr';
    app.get(`${base}/negotiate`, (request) => this.#negotiate(request, base));
    app.get(`${base}/ping`, () => ({ Response: 'pong' }));
    app.get(`${base}/start`, (request) => (this.#find(request), { Response: 'started' }));
    app.get(`${base}/connect`, (request, reply) => this.#openStream(request, reply, true));
    app.get(`${base}/reconnect`, (request, reply) => this.#openStream(request, reply, false));
    app.post(`${base}/connect`, (request) => {
      const connection = this.#find(request);
      this.#expectReturn(connection);
      return this.#frame(connection, true);
    });
    app.post(`${base}/poll`, (request, reply) => this.#poll(request, reply));
    app.post(`${base}/reconnect`, (request, reply) => this.#poll(request, reply));
    app.post(`${base}/send`, (request) => this.#invoke(request));
    app.post(`${base}/abort`, (request) => {
      this.#end(this.#find(request));
      return {};
    });
  }

  #negotiate(request: FastifyRequest, base: string) {
    const { connectionData } = request.query as Record<string, string>;
    const asked = { hubs: parsed(connectionData || '[]', 'La liste des hubs est illisible.') };
    const hubs = check(asked, { hubs: [{ name: 'text' }] }).hubs.map(({ name }) => name.toLowerCase());
    const unknown = hubs.find((name) => !this.#hubs.has(name));
    if (unknown) throw new Refusal(400, `Hub inconnu : ${unknown}`);
    const id = randomUUID();
    const user = sessionOf(request.raw, this.#databases.common);
    const others = [...this.#connections.values()].filter((one) => one.user.key === user.key);
    if (others.length >= mostOpen) this.#end(others[0]!);
    const heard = hubs.filter((name) => !this.#hubs.get(name)!.onRequest);
    const connection: Connection = {
      id,
      user,
      hubs: new Set(hubs),
      heard: new Set(heard),
      messages: [],
      dropped: 0,
      sent: 0,
      invocations: new Map(),
    };
    this.#connections.set(id, connection);
    this.#expectReturn(connection);
    return {
      Url: base,
      ConnectionToken: id,
      ConnectionId: id,
      KeepAliveTimeout: times.keepAlive * 2,
      DisconnectTimeout: times.disconnect,
      ConnectionTimeout: times.poll,
      TryWebSockets: false,
      ProtocolVersion: '2.1',
      TransportConnectTimeout: 5,
      LongPollDelay: 0,
    };
  }

  /** With the roles that she holds now: a screen may stay open all day. */
  #userOf({ user }: Connection): Session {
    return withRoles(this.#databases.databases[user.client], user);
  }

  /** The caller's connection; its token is checked anew every time. */
  #find(request: FastifyRequest): Connection {
    const { connectionToken = '' } = request.query as Record<string, string>;
    const connection = this.#connections.get(connectionToken);
    const { email } = sessionOf(request.raw, this.#databases.common);
    if (connection?.user.email !== email) throw new Refusal(400, lost.E);
    return connection;
  }

  #openStream(request: FastifyRequest, reply: FastifyReply, first: boolean) {
    const { connectionToken = '', messageId } = request.query as Record<string, string>;
    const known = this.#connections.has(connectionToken);
    const connection = known ? this.#find(request) : undefined;
    const isComplete = connection && (first || this.#confirm(connection, messageId));
    reply.hijack();
    const stream = reply.raw;
    stream.writeHead(200, {
      ...(reply.getHeaders() as Record<string, string>),
      'content-type': 'text/event-stream; charset=utf-8',
      'cache-control': 'no-cache',
    });
    stream.write('data: initialized\n\n');
    if (!isComplete) {
      // After a restart of the server or a long cut: the device connects anew and says what it has seen last.
      stream.end(`data: ${JSON.stringify(lost)}\n\n`);
      return;
    }
    clearTimeout(connection.ending);
    connection.stream?.end();
    connection.stream = stream;
    stream.write(`data: ${JSON.stringify(this.#frame(connection, first))}\n\n`);
    stream.on('close', () => {
      if (connection.stream !== stream) return;
      delete connection.stream;
      this.#expectReturn(connection);
    });
  }

  async #poll(request: FastifyRequest, reply: FastifyReply) {
    const { connectionToken = '' } = request.query as Record<string, string>;
    if (!this.#connections.has(connectionToken)) return lost;
    const connection = this.#find(request);
    const { messageId } = (request.body ?? {}) as Record<string, string>;
    if (!this.#confirm(connection, messageId)) return lost;
    connection.poll?.();
    clearTimeout(connection.ending);
    if (!this.#waiting(connection).length) {
      const { promise, resolve } = Promise.withResolvers<void>();
      const timer = setTimeout(resolve, times.poll * 1000);
      connection.poll = resolve;
      reply.raw.once('close', resolve);
      await promise;
      clearTimeout(timer);
      // A newer request of the same device has taken over.
      if (connection.poll !== resolve) return { C: String(connection.sent), M: [] };
      delete connection.poll;
    }
    this.#expectReturn(connection);
    return this.#frame(connection, false);
  }

  #invoke(request: FastifyRequest): Promise<object> {
    const connection = this.#find(request);
    const { data = '' } = (request.body ?? {}) as Record<string, string>;
    const call = parsed(data, 'Appel illisible.');
    const invocation = check(call, { H: 'text', M: 'text', I: 'text' });
    const { invocations } = connection;
    const known = invocations.get(invocation.I);
    if (known) return known;
    const answer = this.#answer(connection, { ...invocation, A: (call as { A?: unknown }).A });
    invocations.set(invocation.I, answer);
    if (invocations.size > mostKept) invocations.delete([...invocations.keys()][0]!);
    return answer;
  }

  async #answer(
    connection: Connection,
    { H, M, I, A }: { readonly H: string; readonly M: string; readonly I: string; readonly A: unknown },
  ): Promise<object> {
    const hub = this.#hubs.get(H.toLowerCase());
    const name = Object.keys(hub?.methods ?? {}).find((method) => method.toLowerCase() === M.toLowerCase());
    if (!hub || !name || !connection.hubs.has(H.toLowerCase()))
      return { I, E: `Méthode inconnue : ${H}.${M}` };
    const caller: Caller = {
      user: this.#userOf(connection),
      call: (method, ...args) => this.#push(connection, hub.name, method, args),
      listen: () => void connection.heard.add(H.toLowerCase()),
    };
    try {
      const method = hub.methods[name]!;
      const admit = method.homes ? providersToo : holdersOnly;
      admit(caller.user, method.roles);
      const R = await method.run(caller, ...(Array.isArray(A) ? A : []));
      return { I, ...(R !== undefined && { R }) };
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error);
      return { I, E: error instanceof Refusal ? error.message : 'Erreur interne du serveur.' };
    }
  }

  #push(connection: Connection, H: string, M: string, A: readonly unknown[]) {
    connection.messages.push({ number: ++this.#numbers, content: { H, M, A } });
    if (connection.messages.length > mostKept) connection.dropped = connection.messages.shift()!.number;
    const { stream } = connection;
    if (!stream) return connection.poll?.();
    stream.write(`data: ${JSON.stringify(this.#frame(connection, false))}\n\n`);
    // When it wakes, it asks for what it has missed, as after any cut.
    if (stream.writableLength > mostUnread) stream.destroy();
  }

  #waiting({ messages, sent }: Connection) {
    return messages.filter(({ number }) => number > sent);
  }

  #frame(connection: Connection, first: boolean) {
    const messages = this.#waiting(connection);
    connection.sent = messages.at(-1)?.number ?? connection.sent;
    return { C: String(connection.sent), ...(first && { S: 1 }), M: messages.map(({ content }) => content) };
  }

  /** Goes back to what the device has really seen. False: some of what came later is no longer kept. */
  #confirm(connection: Connection, messageId: string | undefined): boolean {
    connection.sent = Number(messageId) || 0;
    connection.messages = this.#waiting(connection);
    return connection.sent >= connection.dropped;
  }

  #expectReturn(connection: Connection) {
    clearTimeout(connection.ending);
    connection.ending = setTimeout(() => this.#end(connection), times.disconnect * 1000).unref();
  }

  #end(connection: Connection) {
    clearTimeout(connection.ending);
    this.#connections.delete(connection.id);
    connection.poll?.();
    connection.stream?.end();
  }
}
