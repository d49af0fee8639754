import { cardsToPrint } from './cartes.ts';

const some = (count: number) => Array.from({ length: count }, (_, i) => String(i));

test.each([
  ['everybody, however many', some(60), 60, true, []],
  ['some of them', some(2), 60, true, ['0', '1']],
  ['too many to name', some(41), 60, true, null],
  ['whoever sees her own file only never asks for everybody', some(1), 1, false, ['0']],
])('cards to print: %s', (_, chosen, listed, seesAll, ids) =>
  expect(cardsToPrint(chosen, listed, seesAll)).toEqual(ids),
);
