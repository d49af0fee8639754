import assert from 'node:assert/strict';
import { test } from 'node:test';
import { filesOf } from '../files/attachedFiles.ts';
import { backend, signIn } from '../testing.ts';
import type { Visitor } from '../visitor.ts';

const db = backend.databases.cpe;
const direction = await signIn('direction');

test('a file that the browser sends twice is attached once', async () => {
  const event = String(db.one('evenement', {})!.id);
  const attach = (requestId: string, name: string) => {
    const form = new FormData();
    form.append('referenceId', event);
    form.append('referenceTable', 'event');
    form.append('file', new File(['x'], name), name);
    return direction.post(`/api/file/uploadFile?requestId=${requestId}`, form);
  };
  const before = filesOf(db, 'event', event).length;
  const first = await attach('a', 'Reçu.pdf');
  assert.deepEqual(await attach('a', 'Reçu.pdf'), first);
  assert.notDeepEqual(await attach('b', 'Reçu.pdf'), first);
  assert.equal(filesOf(db, 'event', event).length, before + 2);
});

test('tokens are kept for nobody who knows how they were asked for', async () => {
  const form = { grant_type: 'password', username: 'direction@demo.example', password: 'demo' };
  const ask = () => direction.post<{ refresh_token: string }>('/token?requestId=t', form);
  assert.notEqual((await ask()).refresh_token, (await ask()).refresh_token);
});

test('a call that comes again while the first is still running waits for its answer, which is for its sender alone', async () => {
  const installationId = db.one('installation', {})!.id!;
  const activate = (who: Visitor) =>
    who.post<{ active: boolean }>('/api/presence/hophopglobalactivate?requestId=c', {
      email: 'centre@hophop.example',
      password: 'demo',
      installationId,
    });
  const parcels = () => backend.outbox.all('partner').length;
  const before = parcels();
  const answers = await Promise.all([activate(direction), activate(direction)]);
  assert.deepEqual(
    answers.map(({ active }) => active),
    [true, true],
  );
  assert.equal(parcels(), before + 1);
  await assert.rejects(activate(await signIn('educatrice')), { status: 400 });
});
