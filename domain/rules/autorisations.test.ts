import assert from 'node:assert/strict';
import { test } from 'node:test';
import { statutOf } from './autorisations.ts';

const at = (text: string | null) => (text ? `2024-${text}T00:00:00` : null);

for (const [what, debut, fin, depart, expected] of [
  ['begins tomorrow', '05-11', '06-30', null, 'Non effectif'],
  ['ended yesterday', '04-01', '05-09', null, 'Échu'],
  ['holds today alone', '05-10', '05-10', null, 'Autorisée'],
  ['ends when the child leaves, yesterday', '04-01', null, '05-09', 'Échu'],
  ['begins after the child came back', '05-09', null, '04-30', 'Autorisée'],
  ['has no end', '04-01', null, null, 'Autorisée'],
  ['has neither end nor beginning', null, null, null, 'Non effectif'],
  ['has ended, and never began', null, '05-09', null, ''],
] as const)
  test(`a signed drug authorisation that ${what}`, () => {
    const autorisation = {
      revocated: false,
      signature: 'x',
      autorisation_debut: at(debut),
      autorisation_fin: at(fin),
    };
    const today = new Date('2024-05-10T17:00');
    assert.equal(statutOf(autorisation, at(depart), today), expected);
    assert.equal(statutOf({ ...autorisation, signature: null }, at(depart), today), 'Sans signature');
    assert.equal(statutOf({ ...autorisation, revocated: true }, at(depart), today), 'Révoquée');
  });
