import { widthsOf } from './exports.ts';

test.each([
  ['as on the screen', [100, 300], [1, 1], [5, 15]],
  ['with what its longest word needs', [100, 300, 100], [5, 1, 1], [5, 11.25, 3.75]],
  ['an address may break', [100, 100], [1, 18], [10, 10]],
  ['too many long words for one page', [1, 1, 1, 1, 1], [5, 5, 5, 5, 5], [4, 4, 4, 4, 4]],
])('columns on paper: %s', (_, shares, needed, expected) => {
  const widths = widthsOf(shares, needed, 20);
  expect(widths.map((width) => Math.round(width * 100) / 100)).toEqual(expected);
});
