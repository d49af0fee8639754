import { mark, matches } from './fold.ts';

test.each([
  ['Léa Tremblay', 'trem lea', '[Léa] [Trem]blay'],
  ['Marie-Ève L’Heureux', 'eve lheu', 'Marie-[Ève] [L’Heu]reux'],
  ['Œuvrard', 'oeuv', '[Œuv]rard'],
  ['Léa Tremblay', 'TREMBLAY, LÉA', '[Léa] [Tremblay]'],
  ['Léa Tremblay', 'TREMBLAY,Léa', '[Léa] [Tremblay]'],
  ['Forfait de 3,5 heures', '3,5', 'Forfait de [3,5] heures'],
  ['Roy', 'xu', 'Roy'],
])('in "%s", a search for "%s" marks %s', (text, search, expected) => {
  const pieces = mark(text, search);
  expect(pieces.map((piece) => (piece.found ? `[${piece.text}]` : piece.text)).join('')).toBe(expected);
});

test('a note is searched to its last word, also behind more signs on one letter than any language has', () => {
  const note = `e${'\u0301'.repeat(100_000)}${'\u0323'.repeat(100_000)} et Zoé`;
  expect(matches(note, 'zoe')).toBe(true);
}, 2000);
