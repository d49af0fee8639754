/*
 * Checks which count a newly placed step inherits, and what a declaration begins with.
 */
import { placer, premieresEtapes } from './etapes.ts';

test.each([
  ['between two steps the one before goes on', 540, 3],
  ['before all of them there is one educator', 360, 1],
  ['after all of them the last one goes on', 900, 5],
])('a new step: %s', (_, minute, count) => {
  const nouvelle = { minute: null, count: 1 };
  // Listed out of time order, 660 before 420, so at 900 the expected 5 comes from the latest time
  // and not from the last entry.
  const etapes = [{ minute: 660, count: 5 }, { minute: 420, count: 3 }, nouvelle];
  expect(placer(etapes, nouvelle, minute).at(-1)).toEqual({ minute, count });
});

test('a house without opening time begins with no step', () => {
  expect(premieresEtapes('PT7H')).toEqual([{ minute: 420, count: 1 }]);
  expect(premieresEtapes(null)).toEqual([]);
});
