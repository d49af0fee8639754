import assert from 'node:assert/strict';
import { test } from 'node:test';
import { check } from './check.ts';

test('a list written as text in an address: an empty text is an empty list', () => {
  for (const [vider, expected] of [
    ['', []],
    [undefined, []],
    ['pause', ['pause']],
    ['pause,code', ['pause', 'code']],
  ])
    assert.deepEqual(check({ vider }, { vider: ['text'] }).vider, expected);
});
