import { formEncoded, isAboutToExpire } from './tokens.ts';

const at = (time: string) => new Date(`2026-03-02T${time}`).getTime();

test.each([
  ['four minutes before its last minute', at('11:00:40'), at('10:56:00'), true],
  ['a second earlier', at('11:00:40'), at('10:55:59'), false],
  ['without a known end', undefined, at('10:00:00'), true],
])('a token is renewed %s', (_, expiry, now, expected) =>
  expect(isAboutToExpire(expiry, now)).toBe(expected),
);

test('a form keeps signs apart and leaves out what is missing', () => {
  expect(formEncoded({ a: 'x&y=z é', b: null, c: '' })).toBe('a=x%26y%3Dz%20%C3%A9&c=');
});
