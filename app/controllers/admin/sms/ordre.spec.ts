import { deplacee, prochainOrdre, suivants } from './ordre.ts';

const rows = [2, 4, 1, 3].map((ordre) => ({ ordre, mf_id: 'a' }));
const other = { ordre: 1, mf_id: 'b' };
const all = [other, ...rows];
const row = (ordre: number) => rows.find((one) => one.ordre === ordre)!;

const places = (list: readonly { readonly ordre: number }[] | undefined) => list?.map(({ ordre }) => ordre);

test('a child changes places with her neighbour of the same group, and stays at the ends', () => {
  expect(places(deplacee(all, row(3), 'up'))).toEqual([1, 3, 2, 4]);
  expect(places(deplacee(all, row(3), 'down'))).toEqual([1, 2, 4, 3]);
  expect(deplacee(all, row(1), 'up')).toBeUndefined();
  expect(deplacee(all, row(4), 'down')).toBeUndefined();
});

test('two children with one place can still be moved', () => {
  const [lea, noah] = [
    { ordre: 1, mf_id: 'a' },
    { ordre: 1, mf_id: 'a' },
  ];
  expect(deplacee([lea, noah], noah, 'up')).toEqual([noah, lea]);
  expect(deplacee([lea, noah], noah, 'up')![0]).toBe(noah);
});

test('a list keeps its order without gaps', () => {
  expect(suivants(all, row(2)).map(({ ordre }) => ordre)).toEqual([4, 3]);
  expect(suivants(all, row(4))).toEqual([]);
  expect(prochainOrdre(all, 'b')).toBe(2);
  expect(prochainOrdre(all, 'c')).toBe(1);
  // The first one is archived.
  expect(prochainOrdre([row(2), row(3)], 'a')).toBe(4);
});
