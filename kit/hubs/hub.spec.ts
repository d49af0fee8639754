import { Hub } from './hub.ts';

interface Accueil {
  client: { meteo: (degree: number) => void };
  server: { refresh: (id: number) => string };
}

/** The open stream and all addresses asked for. */
let stream: FakeStream;
let asked: URL[];
let refuse = false;

class FakeStream {
  onmessage?: (event: { data: string }) => void;
  onerror?: () => void;
  constructor(address: string) {
    asked.push(new URL(address));
    latest(this);
    setTimeout(() => (refuse ? this.onerror?.() : this.say({ C: '1', M: [] })));
  }
  say(frame: object) {
    this.onmessage?.({ data: JSON.stringify(frame) });
  }
  close() {}
}

const latest = (opened: FakeStream) => (stream = opened);

const terms = {
  ConnectionToken: 'place 1',
  KeepAliveTimeout: 20,
  DisconnectTimeout: 30,
  ConnectionTimeout: 110,
  TransportConnectTimeout: 5,
};

const commands = () => asked.map(({ pathname }) => pathname.split('/').at(-1));

/** The device's network, and how it goes away and comes back. */
const network = {
  connected: true,
  handlers: new Set<(connected: boolean) => void>(),
  onChange(handler: (connected: boolean) => void) {
    this.handlers.add(handler);
    return () => this.handlers.delete(handler);
  },
  turn(connected: boolean) {
    this.connected = connected;
    for (const handler of this.handlers) handler(connected);
  },
};

function setUp(onError?: () => Promise<void>) {
  const told = { starts: 0, degrees: [] as number[] };
  let token = 0;
  const hub = new Hub<Accueil>({
    address: 'https://hubs.example',
    name: 'AccueilHub',
    credentials: async () => ({ token: `token ${++token}`, headers: {} }),
    onStart: () => told.starts++,
    onError,
    network,
  });
  hub.on('meteo', (degree) => told.degrees.push(degree));
  return { hub, told };
}

beforeEach(() => {
  vi.useFakeTimers();
  asked = [];
  refuse = false;
  vi.stubGlobal('EventSource', FakeStream);
  vi.stubGlobal('fetch', async (address: string, { signal }: RequestInit) => {
    const url = new URL(address);
    asked.push(url);
    if (url.pathname.endsWith('poll')) {
      return new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
    }
    return Response.json(url.pathname.endsWith('send') ? { I: '0', R: 'fait' } : terms);
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const message = (degree: number, C = '2') => ({ C, M: [{ H: 'accueilhub', M: 'Meteo', A: [degree] }] });

test('hears the server and calls it, each time with the newest token', async () => {
  const { hub, told } = setUp();
  hub.start();
  await vi.advanceTimersByTimeAsync(10);
  expect(hub.connected()).toBe(true);
  stream.say(message(-4));
  expect(told.degrees).toEqual([-4]);
  expect(await hub.invoke('refresh', 7)).toBe('fait');
  expect(commands()).toEqual(['negotiate', 'connect', 'start', 'send']);
  expect(new Set(asked.map((url) => url.searchParams.get('access_token'))).size).toBe(4);
  hub.stop();
});

test('a short cut goes on where it was; the application notices nothing', async () => {
  const { hub, told } = setUp();
  hub.start();
  await vi.advanceTimersByTimeAsync(10);
  stream.say(message(-4, '17'));
  stream.onerror!();
  await vi.advanceTimersByTimeAsync(1000);
  const again = asked.find(({ pathname }) => pathname.endsWith('reconnect'))!;
  expect(again.searchParams.get('messageId')).toBe('17');
  expect([told.starts, hub.connected()]).toEqual([1, true]);
  hub.stop();
});

test('a server that has forgotten the device is asked anew after 5 seconds', async () => {
  const { hub, told } = setUp();
  hub.start();
  await vi.advanceTimersByTimeAsync(10);
  stream.say({ E: 'unknown' });
  await vi.advanceTimersByTimeAsync(1000);
  expect(hub.connected()).toBe(false);
  await vi.advanceTimersByTimeAsync(5000);
  expect([told.starts, hub.connected()]).toEqual([2, true]);
  hub.stop();
});

test('a long outage, in which nothing can be done about it either, is told and has an end', async () => {
  const { hub, told } = setUp(async () => {
    throw new Error('Aucune réponse du serveur');
  });
  hub.start();
  await vi.advanceTimersByTimeAsync(10);
  expect(hub.silentSince()).toBeNull();
  const answer = fetch;
  vi.stubGlobal('fetch', async () => {
    throw new TypeError('Failed to fetch');
  });
  refuse = true;
  const cut = Date.now();
  stream.onerror!();
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect(hub.silentSince()! - cut).toBeLessThan(1000);
  vi.stubGlobal('fetch', answer);
  refuse = false;
  await vi.advanceTimersByTimeAsync(6000);
  expect([told.starts, hub.connected(), hub.silentSince()]).toEqual([2, true, null]);
  hub.stop();
});

test('without streams it polls', async () => {
  refuse = true;
  const { hub } = setUp();
  hub.start();
  await vi.advanceTimersByTimeAsync(10);
  expect(commands()).toEqual(['negotiate', 'connect', 'connect', 'start', 'poll']);
  expect(hub.connected()).toBe(true);
  hub.stop();
});

test('stopped, it stays silent', async () => {
  const { hub, told } = setUp();
  hub.start();
  await vi.advanceTimersByTimeAsync(10);
  hub.stop();
  stream.say(message(-4));
  await vi.advanceTimersByTimeAsync(20000);
  expect([told.starts, told.degrees, hub.connected()]).toEqual([1, [], false]);
  expect(commands().at(-1)).toBe('abort');
});

test('without a network it is silent, and comes back with it', async () => {
  const { hub, told } = setUp();
  hub.start();
  await vi.advanceTimersByTimeAsync(10);
  network.turn(false);
  await vi.advanceTimersByTimeAsync(10);
  expect(hub.connected()).toBe(false);
  const before = asked.length;
  await vi.advanceTimersByTimeAsync(60000);
  expect(asked).toHaveLength(before);
  network.turn(true);
  await vi.advanceTimersByTimeAsync(5010);
  expect([told.starts, hub.connected()]).toEqual([2, true]);
  hub.stop();
});
