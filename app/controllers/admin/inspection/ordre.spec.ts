import { moved, renumbered } from './ordre.ts';

const items = [
  { nom: 'a', ordre: 1 },
  { nom: 'b', ordre: 2 },
  { nom: 'c', ordre: 2 },
  { nom: 'd', ordre: 3 },
];
const orders = (list: readonly (typeof items)[number][]) => list.map(({ ordre }) => ordre);

test.each([
  ['the first one up: nothing', 0, 'up', [1, 2, 2, 3]],
  ['the last one down: nothing', 3, 'down', [1, 2, 2, 3]],
  ['up past two of one number: it changes with the first of them', 3, 'up', [1, 3, 2, 2]],
  ['one of two with one number: it changes with the one above both', 2, 'up', [2, 2, 1, 3]],
] as const)('moving %s', (_, at, by, expected) => {
  expect(orders(moved(items, items[at]!, by))).toEqual(expected);
});

test('after a deletion the others count from 1 again', () => {
  const rest = renumbered([items[3]!, items[1]!]);
  expect(rest.map(({ nom, ordre }) => [nom, ordre])).toEqual([
    ['d', 2],
    ['b', 1],
  ]);
});
