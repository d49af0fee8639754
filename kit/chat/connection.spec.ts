import { afterEach, expect, test, vi } from 'vitest';
import { ChatConnection } from './connection.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A service that loses its first answer to a message, and takes a signature twice. */
function service() {
  const kept = new Map<string, object>();
  const sent: string[] = [];
  vi.stubGlobal('fetch', async (url: string, { body }: { body: string }) => {
    const { id, text, signature } = JSON.parse(body);
    if (signature === 'old') return Response.json({ Message: 'Signature' }, { status: 403 });
    if (url.endsWith('write')) {
      kept.set(id, { id, text, author: 'moi', date: '2026-03-05T12:00:00Z' });
      if (sent.push(id) === 1) throw new TypeError('Failed to fetch');
      return Response.json(null);
    }
    return Response.json(url.endsWith('messages') ? [...kept.values()] : []);
  });
  return sent;
}

test('messages arrive in the order in which they were written, also when the first one is lost', async () => {
  vi.useFakeTimers();
  const arrived: string[] = [];
  let isLost = true;
  vi.stubGlobal('fetch', async (url: string, { body }: { body: string }) => {
    if (!url.endsWith('write')) return Response.json([]);
    if (isLost) {
      isLost = false;
      throw new TypeError('Failed to fetch');
    }
    arrived.push(JSON.parse(body).text);
    return Response.json(null);
  });
  const sign = vi.fn().mockResolvedValue('s');
  const link = new ChatConnection({ address: '/chat/', account: 'a', user: 'moi', sign });
  link.open('grp_1');
  void link.write('Qui ferme ce soir?');
  void link.write('Julie ou toi?');
  await vi.advanceTimersByTimeAsync(10_000);
  link.end();
  expect(arrived).toEqual(['Qui ferme ce soir?', 'Julie ou toi?']);
  // The application's server could not be reached either.
  expect(sign).toHaveBeenCalledTimes(1);
});

test('a message whose answer is lost arrives once, also with a signature that has run out', async () => {
  vi.useFakeTimers();
  const sent = service();
  const sign = vi.fn().mockResolvedValueOnce('old').mockResolvedValue('new');
  const link = new ChatConnection({ address: '/chat/', account: 'a', user: 'moi', sign });
  link.open('grp_1');
  void link.write('Bonjour');
  expect(link.messages()).toMatchObject([{ text: 'Bonjour', state: 'waiting' }]);
  await vi.advanceTimersByTimeAsync(10_000);
  link.end();
  expect(sent.length).toBe(2);
  expect(new Set(sent).size).toBe(1);
  expect(link.messages().map(({ text, state }) => [text, state])).toEqual([['Bonjour', undefined]]);
});

test('a conversation that a colleague deletes closes, and the others go on', async () => {
  vi.useFakeTimers();
  const left = [{ id: 'grp_2', subject: 'Repas' }];
  vi.stubGlobal('fetch', async (url: string) =>
    url.endsWith('messages')
      ? Response.json({ Message: 'Vous ne participez pas à cette conversation.' }, { status: 400 })
      : Response.json(left),
  );
  const link = new ChatConnection({ address: '/chat/', account: 'a', user: 'moi', sign: async () => 's' });
  link.open('grp_1');
  await vi.advanceTimersByTimeAsync(100);
  link.end();
  expect([link.selected(), link.conversations(), link.problem()]).toEqual([null, left, '']);
});
