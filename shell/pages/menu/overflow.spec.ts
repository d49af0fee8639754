import { maxIcons, placesFor, splitTabs } from './overflow.ts';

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

test('where the last of the written tabs has no room, "Plus" takes it in with its neighbour', () => {
  const tabs = ['Congés', 'Horaire', 'F. de temps', 'Cumul des heures'].map((label) => ({ label }));
  const tabsIn = (width: number) => splitTabs(tabs, placesFor(tabs, width)).tabs.length;
  expect([tabsIn(474), tabsIn(600)]).toEqual([2, 4]);
});
