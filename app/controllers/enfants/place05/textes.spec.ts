import { numeroOf } from './textes.ts';

test.each([
  [0, 'N1'],
  [1, 'E1'],
  [null, ''],
  [2, ''],
])('a child born elsewhere (%s) is known by %j', (neeHorsQuebec, expected) =>
  expect(numeroOf({ neeHorsQuebec, nirec: 'N1', necsg: 'E1' } as never)).toBe(expected),
);
