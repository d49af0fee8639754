import assert from 'node:assert/strict';
import { test } from 'node:test';
import { libelleLien } from './liens.ts';

for (const [what, type, label] of [
  ['a mother', -106, 'Mère'],
  ['a biological mother', -119, 'Mère biologique'],
  ['a relation not chosen yet', -100, 'Autre'],
  ['somebody typed in by hand', 0, 'Autre'],
  ['no relation', null, null],
] as const) {
  test(`relation between persons: ${what}`, () => assert.equal(libelleLien(type), label));
}
