import assert from 'node:assert/strict';
import { DatabaseSync } from 'node:sqlite';
import test from 'node:test';
import type { Databases } from '../databases.ts';
import { Outbox } from '../outbox.ts';
import type { Session } from '../session.ts';
import { accueilHub } from './accueil.ts';

test('an exchange with a program that is not there is kept, and never told as done', () => {
  const outbox = new Outbox(new DatabaseSync(':memory:'));
  const { methods } = accueilHub({} as Databases, outbox);
  const told = ['sync', 'syncDoor'].map((method) => {
    const answers: unknown[][] = [];
    const call = (...answer: unknown[]) => void answers.push(answer);
    methods[method]!({ user: { client: 'cpe', personneTypeId: 2 } as Session, call, listen() {} }, 'clé');
    return answers.every(([event, error]) => event && error) && answers.length;
  });
  assert.deepEqual(told, [1, 1]);
  assert.equal(outbox.all('partner').length, 2);
});
