import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, declaredCalls, signIn } from './testing.ts';

const direction = await signIn('direction');

/** The applications repeat what ends in a 500: it must be a refusal. */
const form = { 'content-type': 'application/x-www-form-urlencoded' };
const calls = {
  'a list where a text is expected': {
    url: '/token',
    headers: form,
    payload: 'grant_type=refresh_token&refresh_token=a&refresh_token=b',
  },
  'a body that is a list': {
    url: '/breeze/Breeze/personne',
    headers: { 'content-type': 'application/json' },
    payload: '[1,null]',
  },
  'a form that breaks off': {
    url: '/api/Document/upload',
    headers: { 'content-type': 'multipart/form-data; boundary=x' },
    payload: 'x',
  },
};

for (const [name, call] of Object.entries(calls)) {
  test(`${name} is refused`, async () => {
    const { statusCode } = await backend.app.inject({ method: 'POST', ...call });
    assert.ok(statusCode >= 400 && statusCode < 500, String(statusCode));
  });
}

/** What no screen sends; each stands in every field that a call asks for. */
const oddValues = [
  ...['', ' ', 'x', "'", '%', '[', '{"a":', '\0', '\ud800', '=1+1', '../../x', 'a\r\nBcc: x@y.example'],
  ...['NaN', '-1', '0', '1', '1.5', '2147483647', '1e308', '0001-01-01', '9999-12-31', '2027-02-31'],
  ...['true', '1,2,3', 'constructor', '__proto__', '<script>', 'é'.repeat(10_000)],
];

/** Her own account and the partners' sign-in would end the visit. */
const notTried = /Account\/delete|logout|^\/partenaires/i;

test('no call breaks down at odd values', async (t) => {
  const broken = new Set<string>();
  t.mock.method(console, 'error', () => undefined);
  for (const { method, path } of (await declaredCalls()).filter((call) => !notTried.test(call.path))) {
    for (const value of oddValues) {
      const given: Record<string, string> = {};
      const url = path.replace(/:\w+/g, encodeURIComponent(value.toWellFormed()));
      for (let asked: string | undefined = ''; asked !== undefined;) {
        const query = `${url}?${new URLSearchParams(given)}`;
        const hasBody = method === 'post' || method === 'put';
        const answer = (
          hasBody ? direction[method](url, given) : direction[method](query)
        ) as Promise<unknown>;
        const failure = await answer.then(
          () => undefined,
          (error: { status?: number; Message?: string }) => error,
        );
        if (failure && !(failure.status! < 500)) broken.add(`${method} ${path} ${JSON.stringify(given)}`);
        // Each refusal names the next field that is missing.
        asked = /^(\w+) : valeur manquante/.exec(failure?.Message ?? '')?.[1];
        if (asked && asked in given) break;
        if (asked) given[asked] = value;
      }
    }
  }
  assert.deepEqual([...broken], []);
});

test('functions inside functions, thousands deep, are refused', async () => {
  const filter = `${'tolower('.repeat(2000)}nom${')'.repeat(2000)} eq 'a'`;
  await assert.rejects(direction.get(`/breeze/Breeze/personne?$filter=${encodeURIComponent(filter)}`), {
    status: 400,
  });
});

test('a number is asked how it ends', async () => {
  assert.ok((await direction.get<object[]>("/breeze/Breeze/installation?$filter=endswith(id,'0')")).length);
});

test('a list of a hundred thousand is refused', async () => {
  const personneIds = ','.repeat(100_000);
  await assert.rejects(direction.get(`/api/Document/getPhotos?personneIds=${personneIds}`), { status: 400 });
});

test('what takes long to read holds up nobody', async () => {
  const start = performance.now();
  const $filter = `id eq ${'1'.repeat(100_000)}x`;
  await assert.rejects(direction.post('/breeze/Breeze/installation', { $filter }), { status: 400 });
  assert.ok(performance.now() - start < 5000);
});

test('a filter of many megabytes is refused', async () => {
  const $filter = `nom eq '${'x'.repeat(5_000_000)}'`;
  await assert.rejects(direction.post('/breeze/Breeze/personne', { $filter }), { status: 400 });
});

test('names that every object has mean nothing of their own', async () => {
  const { cpe } = backend.databases;
  const { id: personne_id } = cpe.all('personne')[0]!;
  cpe.save('documents', { id: 'odd', personne_id, categorie_id: 1, type: 'constructor', file: 'AAAA' });
  const { type } = await direction.file('/api/Document/getDocument?id=odd');
  assert.equal(type, 'constructor');
  assert.ok((await direction.get<object[]>('/breeze/Breeze/role?constructor[]=1')).length);
  await assert.rejects(direction.get('/breeze/Breeze/installation?allStatus=constructor'), { status: 400 });
  const screen = { id: -1, active: 'constructor' };
  await assert.rejects(direction.save(['screen', 'Added', screen]), { status: 400 });
});

test('whoever signs out towards an unreadable address is signed out', async () => {
  const url = '/partenaires/logout?post_logout_redirect_uri=tolvanex-auth://[';
  assert.equal((await backend.app.inject({ url })).statusCode, 200);
});
