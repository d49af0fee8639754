import { isEmail, isLongEnough, isVaried } from './registerRules.ts';

test.each([
  ['lea@cpe.example', true],
  ['lea.tremblay+garderie@cpe-soleil.example', true],
  ['lea@intranet', true],
  ['lea..tremblay@cpe.example', false],
  ['lea@cpe.example.', false],
  ['léa@cpe.example', false],
  [' lea@cpe.example', false],
])('%s as an e-mail address: %s', (text, expected) => expect(isEmail(text)).toBe(expected));

test.each([
  ['Soleil1!', true, true],
  ['Soleil1', false, false],
  ['Soleil12#', true, false],
  [' Soleil1!', true, false],
  ['$oleil éTé1', true, true],
])('the password "%s"', (password, long, varied) => {
  expect([isLongEnough(password), isVaried(password)]).toEqual([long, varied]);
});
