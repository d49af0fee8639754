import { prochainOrdre, suivants, voisin } from './ordre.ts';

const rows = [2, 4, 1, 3].map((ordre) => ({ ordre, mf_id: 'a' }));
const other = { ordre: 1, mf_id: 'b' };
const all = [other, ...rows];
const row = (ordre: number) => rows.find((one) => one.ordre === ordre)!;

test('a child changes places with her neighbour of the same group, and stays at the ends', () => {
  expect(voisin(all, row(3), 'up')).toBe(row(2));
  expect(voisin(all, row(3), 'down')).toBe(row(4));
  expect(voisin(all, row(1), 'up')).toBeUndefined();
  expect(voisin(all, row(4), 'down')).toBeUndefined();
});

test('a list keeps its order without gaps', () => {
  expect(suivants(all, row(2)).map(({ ordre }) => ordre)).toEqual([4, 3]);
  expect(suivants(all, row(4))).toEqual([]);
  expect(prochainOrdre(all, 'b')).toBe(2);
  expect(prochainOrdre(all, 'c')).toBe(1);
});
