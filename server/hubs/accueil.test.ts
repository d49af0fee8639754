import assert from 'node:assert/strict';
import test from 'node:test';
import { backend } from '../testing.ts';
import { accueilHub } from './accueil.ts';

test('an exchange with a program that is not there is kept for the client, and never told as done', () => {
  const { outbox, databases } = backend;
  const { methods } = accueilHub(backend, outbox);
  const user = { client: 'cpe' } as Parameters<(typeof methods)[string]['run']>[0]['user'];
  const told = ['sync', 'syncDoor'].map((method) => {
    const answers: unknown[][] = [];
    const call = (...answer: unknown[]) => void answers.push(answer);
    methods[method]!.run({ user, call, listen() {} }, 'une autre clé');
    return answers.every(([event, error]) => event && error) && answers.length;
  });
  assert.deepEqual(told, [1, 1]);
  const { public_key } = databases.cpe.one('bureau_coord', {})!;
  assert.deepEqual(
    outbox.all('partner').map(({ recipient }) => recipient),
    [public_key, public_key],
  );
});
