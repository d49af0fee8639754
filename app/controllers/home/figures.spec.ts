import { educatorRow, qualifiedTarget, weatherClass } from './figures.ts';

test.each([
  [-28, 'meteo-red'],
  [-27, 'meteo-yellow'],
  [-16, 'meteo-yellow'],
  ['-15.9', 'meteo-green'],
  [29, 'meteo-green'],
  [30, 'meteo-yellow'],
  [40, 'meteo-orange'],
  [45, 'meteo-orange'],
  [46, 'meteo-red'],
  ['', undefined],
])('a day that feels like %s °C is %s', (feelslike, expected) =>
  expect(weatherClass({ feelslike })).toBe(expected),
);

test('half of three required educators are two', () => expect(qualifiedTarget(50, 3)).toBe(2));

test('without figures no cell of the educators is marked', () => {
  expect(educatorRow(undefined, undefined).cells.some(({ required, filled }) => required || filled)).toBe(
    false,
  );
});
