import { ownFile } from './ownFile.ts';

afterEach(() => vi.unstubAllGlobals());

/** Answers each call by the next of these; the last one goes on. */
const answer = (...answers: ((init: RequestInit) => Promise<Response>)[]) =>
  vi.stubGlobal('fetch', (_: string, init: RequestInit) =>
    (answers.length > 1 ? answers.shift()! : answers[0]!)(init),
  );
const never = ({ signal }: RequestInit) =>
  new Promise<Response>((_, reject) =>
    signal!.addEventListener('abort', () => reject(signal!.reason as Error)),
  );

test('an answer that got lost is asked for once more', async () => {
  answer(never, () => Promise.resolve(new Response('texts')));
  expect(await ownFile('fr.json', 10)).toBe('texts');
});

test('a page that gets none says so in the end', async () => {
  answer(never);
  await expect(ownFile('fr.json', 10)).rejects.toThrow();
});
