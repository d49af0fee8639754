import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isEmail, isLongEnough, isVaried } from './registration.ts';

for (const [text, expected] of [
  ['lea@cpe.example', true],
  ['lea.tremblay+garderie@cpe-soleil.example', true],
  ['lea@intranet', true],
  ['lea..tremblay@cpe.example', false],
  ['lea@cpe.example.', false],
  ['léa@cpe.example', false],
  [' lea@cpe.example', false],
  [`${'a'.repeat(250)}@cpe.example`, false],
] as const) {
  test(`"${text}" as an e-mail address: ${expected}`, () => assert.equal(isEmail(text), expected));
}

for (const [password, long, varied] of [
  ['Soleil1!', true, true],
  ['Soleil1', false, false],
  ['Soleil12#', true, false],
  [' Soleil1!', true, false],
  ['$oleil éTé1', true, true],
] as const) {
  test(`the password "${password}"`, () =>
    assert.deepEqual([isLongEnough(password), isVaried(password)], [long, varied]));
}
