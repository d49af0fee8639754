import { getMonday, getYearParameter } from './dates.ts';
import { initiales, shortNames } from './names.ts';
import { anciennete, color, isEmailValid, minutesToHours } from './texts.ts';

test.each([
  ['Tremblay', 'Léa', 'Tremblay Léa'],
  ['Aaaa-Bbbbbbbbbb', 'Cccccccccc-Dddddddddd', 'Aaaa-B. C.'],
  ['Eeeeeeeeee', 'Ffffffffff', 'Eeeeeeeeee F.'],
  ['Ggggggggggg', 'Hh Ii Jjjjjjjj', 'Ggggggggggg H.'],
  ['K'.repeat(20), 'Ll', `${'K'.repeat(16)}. Ll`],
  ['Tremblay', '', ''],
])('%s, %s on a card', (nom, prenom, expected) =>
  expect(shortNames({ nom, prenom }).nomComplet).toBe(expected),
);

test('a name in the order that the user prefers', () => {
  const personne = { nom: 'Bélair', prenom: 'Noa' };
  expect(shortNames(personne, 'prenom')).toMatchObject({
    name1: 'Noa',
    nomComplet: 'Noa Bélair',
    initial: 'NB',
  });
  expect(initiales(' Noa  Bélair Roy')).toBe('NB');
});

test.each([
  [-65, '-1h05'],
  [-5, '-0h05'],
  [59, '0h59'],
  [120, '2h00'],
])('%i minutes are %s', (minutes, expected) => expect(minutesToHours(minutes)).toBe(expected));

test.each([
  [30, 12, '2 ans, 6h'],
  [13, 12, '1 an, 1h'],
  [10.25, 12, '0 an, 10,25h'],
  [0, 12, ''],
])('%d hours at %d a year: %s', (hours, year, expected) => expect(anciennete(hours, year)).toBe(expected));

test.each([
  ['a.b@exemple.qc.ca', true],
  ['"a b"@exemple.ca', true],
  ['a@[10.0.0.1]', true],
  ['a b@exemple.ca', false],
  ['a@exemple', false],
  ['a..b@exemple.ca', false],
])('%s is an address: %s', (address, expected) => expect(isEmailValid(address)).toBe(expected));

test('colours', () => {
  expect(color('#FFFFFFFF')).toBe('#FFFFFF');
});

test('a Sunday belongs to the week that ends on it, also over a change of clocks', () => {
  expect(getMonday(new Date(2026, 2, 8, 9)).toDateString()).toBe(new Date(2026, 2, 2).toDateString());
  expect(getMonday(new Date(2026, 2, 2, 9))).toEqual(new Date(2026, 2, 2, 9));
});

test.each([
  [new Date(2025, 2, 31, 23, 59), '2024-2025', '2019-2020'],
  [new Date(2025, 3, 1), '2025-2026', '2020-2021'],
])('fiscal years on %s', (today, first, last) => {
  const years = getYearParameter(today);
  expect([years[0].description, years[5].description]).toEqual([first, last]);
});
