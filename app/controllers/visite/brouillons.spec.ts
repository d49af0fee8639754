import type { Entity } from '../../../domain/entities/index.ts';
import { brouillons } from './brouillons.ts';

type Reponse = Entity<'rapport_visite_resultat_detail'>;

/** The answer as a page finds it at the server. */
const reponse = (text_value: string): Reponse =>
  ({ rapport_visite_resultat_id: 'r', rapport_visite_detail_id: 7, text_value, note: '' }) as Reponse;
const typed = (text: string) => {
  const row = reponse('');
  brouillons.saisir(row, 'text_value', text);
  return row;
};

beforeEach(() => localStorage.clear());

test('what was typed just before the tablet went off is there again', () => {
  typed('Beau coin lecture');
  const row = reponse('');
  expect(brouillons.restaurer([row], [])).toBe(true);
  expect(row.text_value).toBe('Beau coin lecture');
});

test('what was typed while a save was on its way outlives that save', () => {
  const row = typed('Beau');
  const arrived = brouillons.partir('r');
  brouillons.saisir(row, 'text_value', 'Beau coin');
  arrived();
  // The server has what had left.
  const later = reponse('Beau');
  brouillons.restaurer([later], []);
  expect(later.text_value).toBe('Beau coin');
});

test.each([
  ['a saved answer', () => brouillons.partir('r')(), ''],
  ['an answer that somebody else has changed since', () => undefined, 'Corrigé au bureau'],
])('%s stays as the server has it', (_, meanwhile, value) => {
  typed('Ancien');
  meanwhile();
  const row = reponse(value);
  expect(brouillons.restaurer([row], [])).toBe(false);
  expect(row.text_value).toBe(value);
  expect(localStorage.length).toBe(0);
});
