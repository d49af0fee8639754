import assert from 'node:assert/strict';
import { createHash } from 'node:crypto';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { accountsOf } from './accounts.ts';
import { hashPassword } from './passwords.ts';

const visitor = await signIn();

const verifier = 'un-secret-de-la-page-assez-long-pour-la-preuve';
const request = {
  client_id: 'Tolvanex',
  response_type: 'code',
  redirect_uri: 'http://localhost/loading',
  state: 'abc',
  nonce: 'n1',
  code_challenge: createHash('sha256').update(verifier).digest('base64url'),
};
const authorize = (changes: object = {}, password = 'demo') =>
  backend.app.inject({
    method: 'POST',
    url: `/partenaires/authorize?${new URLSearchParams({ ...request, ...changes })}`,
    headers: { host: 'localhost' },
    payload: { email: 'Multi@demo.example', password },
  });
const codeFrom = (location: unknown) => new URL(String(location)).searchParams.get('code')!;

test('the partner vouches for a person, and its ID token opens a session', async () => {
  const back = await authorize();
  assert.equal(new URL(String(back.headers.location)).searchParams.get('state'), 'abc');
  const exchange = {
    code: codeFrom(back.headers.location),
    redirect_uri: request.redirect_uri,
    code_verifier: verifier,
  };
  const { id_token, access_token } = await visitor.post<Record<string, string>>(
    '/partenaires/token',
    exchange,
  );
  await assert.rejects(visitor.post('/partenaires/token', exchange), { error: 'invalid_grant' });

  await visitor.signIn(id_token!, 'RavezeveZozaz');
  assert.equal((await visitor.get<unknown[]>('/api/Account/Modules')).length, 3);
  await assert.rejects(visitor.signIn(access_token!, 'RavezeveZozaz'), { error_description: /expiré/ });
  await assert.rejects(visitor.signIn('multi@demo.example', 'RavezeveZozaz'), { error: 'invalid_grant' });
});

test('a code is worth nothing without the page that asked for it', async () => {
  const { headers } = await authorize();
  const stolen = {
    code: codeFrom(headers.location),
    redirect_uri: request.redirect_uri,
    code_verifier: 'autre',
  };
  await assert.rejects(visitor.post('/partenaires/token', stolen), { error: 'invalid_grant' });
});

test('answers go to our own pages alone, and a wrong password stays on the page', async () => {
  assert.equal((await authorize({ redirect_uri: 'https://ailleurs.example/loading' })).statusCode, 400);
  const { statusCode, body } = await authorize({}, 'x');
  assert.equal(statusCode, 200);
  assert.match(body, /n&#39;est pas le bon/);
  assert.match(body, /value="Multi@demo.example"/);
});

test('what the partner gave for a password ends with it', async () => {
  const accounts = accountsOf(backend.common);
  const { password } = accounts.find('multi@demo.example')!;
  const exchange = (code: string) =>
    visitor.post<Record<string, string>>('/partenaires/token', {
      ...{ code, redirect_uri: request.redirect_uri, code_verifier: verifier },
    });
  const { id_token, refresh_token } = await exchange(codeFrom((await authorize()).headers.location));
  const refresh = () => visitor.post('/partenaires/token', { refresh_token });
  await refresh();
  const code = codeFrom((await authorize()).headers.location);
  accounts.save('multi@demo.example', { password: await hashPassword('Soleil1!') });
  await assert.rejects(refresh(), { error: 'invalid_grant' });
  await assert.rejects(exchange(code), { error: 'invalid_grant' });
  await assert.rejects(visitor.signIn(id_token!, 'RavezeveZozaz'), { error: 'invalid_grant' });
  accounts.save('multi@demo.example', { password });
});

test('a page that only asks whether somebody is signed in, and one that signs out, are sent back', async () => {
  const address = await backend.listen();
  const home = `${new URL(address).origin}/loading`;
  const ask = (path: string, parameters: object) =>
    fetch(`${address}/partenaires/${path}?${new URLSearchParams({ ...parameters })}`, { redirect: 'manual' });
  const silent = { ...request, redirect_uri: home, prompt: 'none' };
  for (const [answer, status, location] of [
    [await ask('authorize', silent), 302, `${home}?error=login_required&state=abc`],
    [await ask('logout', { post_logout_redirect_uri: home }), 302, home],
    [await ask('authorize', { ...silent, client_id: 'autre' }), 400, null],
  ] as const)
    assert.deepEqual([answer.status, answer.headers.get('location')], [status, location]);
});
