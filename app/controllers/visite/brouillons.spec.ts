import type { Entity } from '#domain/entities/index';
import { brouillons } from './brouillons.ts';

type Rapport = Entity<'rapport_visite_resultat'>;
type Reponse = Entity<'rapport_visite_resultat_detail'>;

/** The answer as a page finds it at the server. */
const reponse = (text_value: string) =>
  ({
    rapport_visite_resultat_id: 'r',
    rapport_visite_detail_id: 7,
    text_value,
    note: '',
    entityAspect: { originalValues: {} },
  }) as unknown as Reponse & { readonly entityAspect: { readonly originalValues: object } };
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

test('an answer that somebody else has written since is asked about when it is saved', () => {
  typed('Beau coin lecture');
  const row = reponse('Corrigé au bureau');
  expect(brouillons.restaurer([row], [])).toBe(true);
  expect([row.text_value, row.entityAspect.originalValues]).toEqual([
    'Beau coin lecture',
    { text_value: '' },
  ]);
});

test.each([
  ['a saved answer', () => brouillons.partir('r')(), ''],
  ['an answer that holds it already', () => undefined, 'Corrigé au bureau. Ancien'],
])('%s stays as the server has it', (_, meanwhile, value) => {
  typed('Ancien');
  meanwhile();
  const row = reponse(value);
  expect(brouillons.restaurer([row], [])).toBe(false);
  expect(row.text_value).toBe(value);
  expect(localStorage.length).toBe(0);
});

test('a signature that was given just before the tablet went off is there again, once', () => {
  const signed = { id: 'r', signature: 'data:1', signature2: 'data:2', date_visite: new Date() };
  const found = () => ({ id: 'r', signature: null }) as Rapport;
  brouillons.signer(signed as Rapport);
  const rapport = found();
  expect(brouillons.resigner(rapport, [])).toBe(true);
  expect(rapport).toEqual(signed);
  // Its save is still on its way: refreshing must not forget it.
  expect(brouillons.resigner(rapport, [rapport])).toBe(false);
  expect(brouillons.resigner(found(), [])).toBe(true);
  brouillons.partir('r')();
  expect(brouillons.resigner(found(), [])).toBe(false);
});

test('what the browser has kept badly holds up nobody who writes', () => {
  localStorage.setItem('reponsesVisite', '{"r');
  typed('Beau coin lecture');
  const row = reponse('');
  brouillons.restaurer([row], []);
  expect(row.text_value).toBe('Beau coin lecture');
});
