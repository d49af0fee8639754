import assert from 'node:assert/strict';
import { test } from 'node:test';
import { Outbox } from './outbox.ts';
import { backend } from './testing.ts';

test('a letter leaves once when its save stands, also if the server could not hand it on before it ended', (context) => {
  const failures = context.mock.method(console, 'error', () => undefined).mock;
  const { common, databases, outbox } = backend;
  const letters = () =>
    outbox.all('email').filter(({ recipient }) => recipient === 'essai@demo.example').length;
  common.exec('PRAGMA query_only = 1'); // as on a full disk
  databases.cpe.atomic(() => outbox.send('email', 'essai@demo.example', {}));
  common.exec('PRAGMA query_only = 0');
  assert.deepEqual([letters(), failures.callCount()], [0, 1]);
  const restarted = new Outbox(common, Object.values(databases));
  restarted.collect();
  assert.equal(letters(), 1);
});
