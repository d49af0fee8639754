import assert from 'node:assert/strict';
import { test } from 'node:test';
import { libelleLien, prioriteLien } from './liens.ts';

for (const [what, type, label] of [
  ['a mother', -106, 'Mère'],
  ['a biological mother', -119, 'Mère biologique'],
  ['a relation not chosen yet', -100, 'Autre'],
  ['somebody typed in by hand', 0, 'Autre'],
  ['no relation', null, null],
] as const) {
  test(`relation between persons: ${what}`, () => assert.equal(libelleLien(type), label));
}

for (const [what, type, personneTypeId, priority] of [
  ['a stepmother is a parent', -120, 1, 1],
  ['a grandmother comes after the parents', -111, 1, 2],
  ['a sister comes last', -109, -1, 3],
  ['a relation not chosen yet comes last', -100, 1, 3],
  ['without a code, a parent is one', null, 1, 1],
  ['typed in by hand, a child is a child', 0, -1, 3],
  ['without a code, an employee is another adult', null, 2, 2],
] as const) {
  test(`contacts of a child: ${what}`, () => assert.equal(prioriteLien(type, personneTypeId), priority));
}
