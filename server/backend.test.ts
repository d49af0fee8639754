import assert from 'node:assert/strict';
import { Readable } from 'node:stream';
import { test } from 'node:test';
import { backend, signIn } from './testing.ts';

for (const [what, method, url, status, text] of [
  ['an address that nobody knows', 'GET', '/api/licorne', 404, /licorne/],
  ['a call without token', 'GET', '/breeze/Breeze/personne', 401, /jeton/],
  ['a program that looks whether the page is there', 'HEAD', '/assets/environment.json', 200, /^$/],
  ["a stranger's body of more than 1 MB", 'POST', '/token', 413, /dépasse 1 Mo/],
] as const) {
  test(`${what} is answered with ${status}`, async () => {
    const payload = method === 'POST' ? Buffer.alloc(1024 * 1024 + 1, ' ') : undefined;
    const headers = payload && { 'content-type': 'application/json' };
    const answer = await backend.app.inject({ method, url, payload, headers });
    assert.equal(answer.statusCode, status);
    assert.match(answer.body, text);
  });
}

test('who is signed in may send 50 MB', async () => {
  const direction = await signIn('direction');
  const send = (megabytes: number) =>
    direction.post('/api/file/uploadFile', { text: ' '.repeat(megabytes * 1024 * 1024) });
  await assert.rejects(send(49), { Message: /referenceId/ });
  await assert.rejects(send(50), { Message: /dépasse 50 Mo/ });
});

test('no other site shows our pages in a frame of its own, nor lends them a script', async () => {
  const { headers } = await backend.app.inject('/compte/mot-de-passe?code=x');
  const policy = String(headers['content-security-policy']);
  assert.match(policy, /^frame-ancestors 'self'; script-src 'self' /);
  // Where a PDF counts as an object, reports stay visible.
  assert.match(policy, /; object-src 'self' blob:;/);
});

test('of what a stranger sends, nothing is read where a token is asked for', { timeout: 5000 }, async () => {
  // It never ends.
  const payload = new Readable({ read: () => undefined });
  payload.push('--x\r\n');
  const headers = { 'content-type': 'multipart/form-data; boundary=x' };
  for (const url of ['/api/file/uploadFile', '/breeze/Breeze/SaveChanges', '/licorne'])
    assert.equal((await backend.app.inject({ method: 'POST', url, payload, headers })).statusCode, 401);
});

test('who saves while the data cannot be written reads why, and can save once they can', async (context) => {
  context.mock.method(console, 'error', () => undefined);
  const direction = await signIn('direction');
  const save = () => direction.save(['journal', 'Added', { id: -1, note: 'Essai' }]);
  const { raw } = backend.databases.cpe;
  raw.exec('PRAGMA query_only = 1');
  await assert.rejects(save, { Message: /ne peut rien enregistrer : ses données sont protégées/ });
  raw.exec('PRAGMA query_only = 0');
  await save();
});
