import { maxIcons, splitTabs } from './overflow.ts';

test.each([
  [375, 4, 4, 0],
  [375, 5, 3, 2],
  [400, 9, 4, 5],
  [768, 7, 5, 2],
  [800, 7, 7, 0],
  [800, 8, 6, 2],
])('on %s px, %s entries give %s tabs and %s behind "Plus"', (width, count, tabs, more) => {
  const split = splitTabs(Array.from({ length: count }), maxIcons(width));
  expect([split.tabs.length, split.more.length]).toEqual([tabs, more]);
});
