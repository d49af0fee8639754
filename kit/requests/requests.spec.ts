import type { Mock } from 'vitest';
import { HttpAborted, HttpFailure } from '../http/http.ts';
import type { Overlay } from './loading.ts';
import { type Call, type RequestsHost, Requests, type Verdict } from './requests.ts';
import type { NetworkSettings } from './networkSettings.ts';

const sub = { timeout: 10000, timeBeforeRetry: 5000, nbTryBeforeMessage: 5, disable: 0 };
const settings: NetworkSettings = {
  defaultTimeout: 10000,
  listOfLongRequest: [{ url: 'reglement', settings: { timeout: 60000 } }],
  saveChanges: { ...sub, nbTryBeforeMessage: 2, timeBeforelongLoadingMessage: 5000 },
  executeQuery: { ...sub, timeBeforelongLoadingMessage: 5000 },
  http: { ...sub, timeBeforelongLoadingMessage: 5000 },
  online: { ...sub, timeBeforelongLoadingMessage: -1 },
  CurrentError: { enabled: false, errorMessage: 'Panne' },
};

/** A server that answers as told, a session with one token, and a user who is asked. */
function setUp(more: Partial<RequestsHost> = {}) {
  const told = {
    overlays: [] as Overlay[],
    questions: [] as (string | undefined)[],
    refused: 0,
    answer: () => {},
  };
  const requests = new Requests({
    settings,
    fetchSettings: () => Promise.resolve({}),
    refused: () => told.refused++,
    showOverlay: (now) => told.overlays.push(now),
    askRetry: (message, call) => {
      told.questions.push(message ?? call);
      return new Promise((resolve) => (told.answer = resolve));
    },
    withLongRequest: (own, long) => ({ ...own, timeout: long.settings.timeout }),
    ...more,
  });
  return { requests, told };
}

/** Fails with these verdicts in turn, then succeeds. */
function call(verdicts: Verdict[], more: Partial<Call<string>> = {}): Call<string> & { tries: Mock } {
  const left = [...verdicts];
  const run = vi.fn(async () => {
    const verdict = left.shift();
    if (verdict) throw verdict;
    return 'ok';
  });
  return {
    kind: 'http',
    name: 'call',
    run,
    judge: (error: unknown) => error as Verdict,
    ...more,
    tries: run,
  };
}

const times = (n: number): Verdict[] => Array(n).fill('retry');

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('a call that fails once is tried again after the delay, under the warning overlay', async () => {
  const { requests, told } = setUp();
  const once = call(['retry']);
  const answer = requests.execute(once);
  await vi.advanceTimersByTimeAsync(4999);
  expect(once.tries).toHaveBeenCalledTimes(1);
  expect(told.overlays).toEqual(['problem']);
  await vi.advanceTimersByTimeAsync(1);
  expect(await answer).toBe('ok');
  expect(told.overlays).toEqual(['problem', 'none']);
});

test('a slow call gives way to one that is tried again, and comes back after it', async () => {
  const { requests, told } = setUp();
  const slow = requests.execute(
    call([], { run: () => new Promise((r) => setTimeout(() => r('ok'), 20000)) }),
  );
  await vi.advanceTimersByTimeAsync(5000);
  void requests.execute(call(['retry']));
  await vi.advanceTimersByTimeAsync(5000);
  expect(told.overlays).toEqual(['loading', 'problem', 'loading']);
  await vi.advanceTimersByTimeAsync(10000);
  await slow;
  expect(told.overlays.at(-1)).toBe('none');
});

test('stuck calls share one question and go on together', async () => {
  const { requests, told } = setUp();
  const save = call(times(2), { kind: 'saveChanges', name: 'savechange' });
  const query = call(times(1), { kind: 'executeQuery', name: 'query' });
  const saved = requests.execute(save);
  await vi.advanceTimersByTimeAsync(5000);
  expect(told.questions).toEqual(['savechange']);
  expect(told.overlays.at(-1)).toBe('none');
  const found = requests.execute(query);
  await vi.advanceTimersByTimeAsync(60000);
  expect(query.tries).toHaveBeenCalledTimes(1);
  told.answer();
  expect(await Promise.all([saved, found])).toEqual(['ok', 'ok']);
  expect(told.questions).toHaveLength(1);
});

test('who waits reads of a breakdown when it is the server that fails, and not the network', async () => {
  const { requests, told } = setUp();
  const run = () => Promise.reject(new HttpFailure(500, null, 'full'));
  void requests.execute(call([], { kind: 'saveChanges', run, judge: () => 'retry' }));
  await vi.advanceTimersByTimeAsync(5000);
  expect(told.questions).toEqual(['Panne']);
});

test('a call in the background troubles nobody until somebody waits behind it', async () => {
  const { requests, told } = setUp();
  let isAwaited = false;
  const save = call(times(12), { kind: 'saveChanges', inBackground: () => !isAwaited });
  void requests.execute(save);
  await vi.advanceTimersByTimeAsync(50000);
  expect(save.tries).toHaveBeenCalledTimes(11);
  expect(told).toMatchObject({ overlays: [], questions: [] });
  isAwaited = true;
  await vi.advanceTimersByTimeAsync(5000);
  expect(told.questions).toHaveLength(1);
});

test('a call that nobody wants any more ends at once, silently', async () => {
  const { requests, told } = setUp();
  const aborted = call([], { run: () => Promise.reject(new HttpAborted()) });
  await expect(requests.execute(aborted)).rejects.toBeInstanceOf(HttpAborted);
  expect(told).toMatchObject({ overlays: [], questions: [] });
});

test('after the answer the tries count anew', async () => {
  const { requests, told } = setUp();
  const save = call(times(4), { kind: 'saveChanges' });
  void requests.execute(save);
  await vi.advanceTimersByTimeAsync(5000);
  told.answer();
  await vi.advanceTimersByTimeAsync(5000);
  expect(save.tries).toHaveBeenCalledTimes(4);
  expect(told.questions).toHaveLength(2);
});

test.each([
  ['a final failure ends at the first try', ['final'], {}, 1],
  [
    'without a dialog the last try is the last',
    times(3),
    { noRetryDialog: true, override: { nbTryBeforeMessage: 2 } },
    2,
  ],
] as const)('%s', async (_, verdicts, more, tries) => {
  const { requests, told } = setUp();
  const failing = call([...verdicts], more);
  const failure = expect(requests.execute(failing)).rejects.toBe(verdicts[0]);
  await vi.advanceTimersByTimeAsync(30000);
  await failure;
  expect(failing.tries).toHaveBeenCalledTimes(tries);
  expect(told.questions).toEqual([]);
  expect(told.overlays.at(-1) ?? 'none').toBe('none');
});

describe('the token', () => {
  /** A token that lasts until `expire`, and a server that takes a while to renew it. */
  function session(renewable = true) {
    let number = 1;
    let expiring = false;
    const renew = vi.fn(async () => {
      await new Promise((resolve) => setTimeout(resolve, 300));
      if (renewable) {
        number++;
        expiring = false;
      }
      return renewable;
    });
    const token = { current: () => `token ${number}`, isAboutToExpire: () => expiring, renew };
    return { token, renew, expire: () => (expiring = true) };
  }

  test('is renewed once for ten calls, and none leaves with the old one', async () => {
    const { token, renew, expire } = session();
    const { requests } = setUp({ token });
    expire();
    const answers = Array.from({ length: 10 }, () =>
      requests.execute(call([], { run: async () => token.current() })),
    );
    await vi.advanceTimersByTimeAsync(300);
    expect(new Set(await Promise.all(answers))).toEqual(new Set(['token 2']));
    expect(renew).toHaveBeenCalledTimes(1);
  });

  test('that expires while ten calls are on their way is renewed once, and no call is lost', async () => {
    const { token, renew } = session();
    const { requests, told } = setUp({ token });
    const answers = Array.from({ length: 10 }, (_, n) =>
      requests.execute(
        call([], {
          run: async () => {
            const mine = token.current();
            await new Promise((resolve) => setTimeout(resolve, n * 100));
            if (mine === 'token 1') throw 'refused';
            return mine;
          },
        }),
      ),
    );
    await vi.advanceTimersByTimeAsync(5000);
    expect(new Set(await Promise.all(answers))).toEqual(new Set(['token 2']));
    expect(renew).toHaveBeenCalledTimes(1);
    expect(told.refused).toBe(0);
  });

  test('that is due during an outage is as quiet as the call that needs it', async () => {
    const { token, renew, expire } = session();
    expire();
    for (let i = 0; i < 12; i++) renew.mockRejectedValueOnce(new Error('No server'));
    const { requests, told } = setUp({ token });
    const arrival = requests.execute(call([], { kind: 'saveChanges', inBackground: () => true }));
    await vi.advanceTimersByTimeAsync(70_000);
    expect(await arrival).toBe('ok');
    expect(told).toMatchObject({ overlays: [], questions: [], refused: 0 });
  });

  test('that is due during an outage asks nobody for a call that is tried once', async () => {
    const { token, renew, expire } = session();
    expire();
    renew.mockRejectedValue(new Error('No server'));
    const { requests, told } = setUp({ token });
    const ping = call([], { isTriedOnce: true });
    await expect(requests.execute(ping)).rejects.toThrow('No server');
    expect(ping.tries).not.toHaveBeenCalled();
    expect(told).toMatchObject({ overlays: [], questions: [], refused: 0 });
  });

  test.each([
    ['that cannot be renewed ends the session', false, 1],
    ['that is refused although it is new ends the session', true, 2],
  ])('%s', async (_, renewable, tries) => {
    const { token } = session(renewable);
    const { requests, told } = setUp({ token });
    const refused = call(['refused', 'refused', 'refused']);
    const failure = expect(requests.execute(refused)).rejects.toBe('refused');
    await vi.advanceTimersByTimeAsync(1000);
    await failure;
    expect(refused.tries).toHaveBeenCalledTimes(tries);
    expect(told.refused).toBe(1);
  });
});

describe('the settings', () => {
  test('come from the server once, and anew after a question to the user', async () => {
    const fetchSettings = vi.fn(async () => ({
      http: { timeout: 7 },
      CurrentError: { enabled: true, errorMessage: 'Panne' },
    }));
    const { requests, told } = setUp({ fetchSettings });
    await Promise.all([requests.loadSettings(), requests.loadSettings()]);
    expect(fetchSettings).toHaveBeenCalledTimes(1);
    expect(requests.settings.http).toEqual({ ...settings.http, timeout: 7 });
    void requests.execute(call(times(1), { override: { nbTryBeforeMessage: 1 } }));
    await vi.advanceTimersByTimeAsync(0);
    expect(told.questions).toEqual(['Panne']);
    told.answer();
    await vi.advanceTimersByTimeAsync(0);
    expect(fetchSettings).toHaveBeenCalledTimes(2);
  });

  test.each([
    ['the kind’s own', 'enfant', {}, 10000],
    ['the caller’s', 'enfant', { timeout: 3 }, 3],
    ['0 changes nothing', 'enfant', { timeout: 0 }, 10000],
    ['a long request', 'reglement_detail', { timeout: 3 }, 60000],
  ])('time-out: %s', async (_, address, override, expected) => {
    const { requests } = setUp();
    const seen = await requests.execute(
      call([], { address, override, run: async ({ timeout }) => `${timeout}` }),
    );
    expect(seen).toBe(`${expected}`);
  });
});

test('a call at which the server itself breaks down is given up once its user has tried again; a lost network is not', async () => {
  const { requests, told } = setUp();
  const failing = (status: number) => {
    const run = () => Promise.reject(new HttpFailure(status, null, 'Panne'));
    return requests.execute({ ...call([]), kind: 'saveChanges', run, judge: () => 'retry' });
  };
  for (const [status, questions] of [
    [500, 1],
    [0, 3],
  ] as const) {
    told.questions.length = 0;
    const failed = vi.fn();
    failing(status).catch(failed);
    for (let i = 0; i < 3; i++) {
      await vi.advanceTimersByTimeAsync(5000);
      told.answer();
    }
    expect([told.questions.length, failed.mock.calls.length]).toEqual([questions, status ? 1 : 0]);
  }
});
