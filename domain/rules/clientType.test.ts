import assert from 'node:assert/strict';
import test from 'node:test';
import { clientTypeOf } from './clientType.ts';

for (const [name, key, code, expected] of [
  ['a database of a coordinating office, whatever the profile says', 'M83T65_12', '3', 'BC'],
  ['a key that is a database and nothing more', 'Y8LQWN', null, 'RSG'],
  ['a replacement service', 'T47Q2F_1_2', '4', 'SR'],
  ['no key, replacement service of centres', null, '4', 'SR_CPE'],
  ['a school', 'AB12CD_7', '3', 'ECOLE'],
  ['anything else', 'AB12CD_7', '1', 'CPE'],
  ['nothing known', null, null, 'CPE'],
] as const) {
  test(`client type: ${name}`, () => assert.equal(clientTypeOf(key, code), expected));
}
