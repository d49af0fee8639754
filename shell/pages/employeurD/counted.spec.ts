import { counted } from './counted.ts';

test.each([
  [1, '1 feuille prête'],
  [2, '2 feuilles prêtes'],
])('%i in words', (count, expected) => expect(counted('{0} feuille{1} prête{1}', count)).toBe(expected));
