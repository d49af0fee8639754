import { cases, chosen, isTicked, preferences, turned } from './affichage.ts';

const preference = (field: string) => preferences.find((one) => one.field === field)!;
const box = (field: string) => cases.find((one) => one.field === field)!;

test.each([
  ['presence_affichage_nom', 'NOM_PRENOM', 'NOM_PRENOM'],
  ['presence_affichage_nom', 'autre', 'PRENOM_NOM'],
  ['presence_type_affichage', null, 'text'],
  ['presence_dossier_puce', 0, 0],
  ['presence_dossier_puce', null, 1],
])('%s: %s shows as %s', (field, stored, shown) => {
  expect(chosen(preference(field), { [field]: stored })).toBe(shown);
});

test('the box of expected children is stored the other way round', () => {
  const expected = box('presence_show_personne_no_contract');
  expect(isTicked(expected, { presence_show_personne_no_contract: 0 })).toBe(true);
  expect(turned(expected, { presence_show_personne_no_contract: 0 })).toBe(1);
  expect(turned(expected, { presence_show_personne_no_contract: 1 })).toBe(0);
  const moves = box('presence_deplacement');
  expect(turned(moves, { presence_deplacement: 1 })).toBe(0);
  expect(turned(moves, null)).toBe(1);
});
