import { send } from './http.ts';

afterEach(() => vi.unstubAllGlobals());

const answering = (body: string, type: string, status = 200) =>
  vi.stubGlobal('fetch', async () => new Response(body, { status, headers: { 'Content-Type': type } }));

test.each([
  ['a record', '{"id":1}', 'application/json; charset=utf-8', { id: 1 }],
  ['a text that is no JSON', 'fait', 'text/plain', 'fait'],
  ['nothing', '', 'application/json', null],
])('an answer that is %s', async (_, body, type, expected) => {
  answering(body, type);
  expect((await send({ url: '/api/x' })).data).toEqual(expected);
});

test('a day leaves as that day, also from a device further east; a moment as an instant', async () => {
  const fetch = vi.fn(async (_url: string, _request: RequestInit) => new Response('{}'));
  vi.stubGlobal('fetch', fetch);
  const [jour, moment] = [new Date(2026, 2, 8), new Date(Date.UTC(2026, 2, 8, 13, 0, 1))];
  await send({ method: 'POST', url: '/api/x', data: { fin: jour, notes: [{ date: moment }], vide: null } });
  expect(JSON.parse(fetch.mock.lastCall![1].body as string)).toEqual({
    fin: '2026-03-08T00:00:00',
    notes: [{ date: '2026-03-08T13:00:01.000Z' }],
    vide: null,
  });
});

test("somebody else's page is no answer", async () => {
  answering('<html>Bienvenue à l’hôtel</html>', 'text/html');
  for (const responseType of ['json', 'blob'] as const)
    await expect(send({ url: '/api/x', responseType })).rejects.toMatchObject({ status: 0 });
  expect((await send({ url: '/api/x', responseType: 'text' })).data).toContain('hôtel');
});

test('a refusal tells why, in the words of the server', async () => {
  answering('{"Message":"Feuille verrouillée"}', 'application/json', 403);
  await expect(send({ url: '/api/x' })).rejects.toMatchObject({
    status: 403,
    message: 'Feuille verrouillée',
  });
});
