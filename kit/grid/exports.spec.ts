import { cellOf, widthsOf } from './exports.ts';

test.each([
  ['as on the screen', [100, 300], [1, 1], [5, 15]],
  ['with what its longest word needs', [100, 300, 100], [5, 1, 1], [5, 11.25, 3.75]],
  ['an address may break', [100, 100], [1, 18], [10, 10]],
  ['too many long words for one page', [1, 1, 1, 1, 1], [5, 5, 5, 5, 5], [4, 4, 4, 4, 4]],
])('columns on paper: %s', (_, shares, needed, expected) => {
  const widths = widthsOf(shares, needed, 20);
  expect(widths.map((width) => Math.round(width * 100) / 100)).toEqual(expected);
});

const day = Date.UTC(2026, 11, 28);
test.each([
  ['a day', '2026-12-28', new Date(day), 'yyyy-mm-dd'],
  ['a moment', '2026-12-28 15:45', new Date(day + 15.75 * 3_600_000), 'yyyy-mm-dd hh:mm'],
  ['a time of day', '06:00', 0.25, '[hh]:mm'],
  ['hours that can be added up', '36h30', 36.5 / 24, '[h]"h"mm'],
  ['no such day', '2026-02-31', '2026-02-31', undefined],
  ['a number with its zeros', '00412', '00412', undefined],
  ['no formula', '=1+1', '=1+1', undefined],
])('in a spreadsheet: %s', (_, text, value, format) => {
  expect(cellOf(text)).toMatchObject({ value, ...(format && { format }) });
});
