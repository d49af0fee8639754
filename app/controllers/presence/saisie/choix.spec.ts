import { type Geste, choixOf } from './choix.ts';

const awaited = { present: false, absent: false, attente: true, isRemplacement: false };
const away = { ...awaited, absent: true, attente: false };
const here = { ...awaited, present: true, attente: false };
const gone = { ...awaited, attente: false };
const remplacement = { isRemplacement: true };

const [punches, codes] = [{ allowEdit: true }, { allowEdit: false }];
const [garderie, ecole] = [{ isSchool: false }, { isSchool: true }];

test.each<[string, typeof awaited, string, object, string]>([
  ['awaited', awaited, '', { ...punches, ...garderie }, 'P R A M V'],
  ['awaited as a replacement', { ...awaited, ...remplacement }, '', { ...punches, ...garderie }, 'R P A M V'],
  ['awaited at school', awaited, '', { ...punches, ...ecole }, 'P A M V B'],
  ['said to be sick', away, 'M', { ...punches, ...garderie }, 'P R A V Attente'],
  ['there', here, 'P', { ...punches, ...garderie }, 'D'],
  ['gone home', gone, 'P', { ...punches, ...garderie }, 'P'],
  ['gone home from school, a replacement', { ...gone, ...remplacement }, 'P', { ...punches, ...ecole }, 'P'],
  ['awaited, without punches', awaited, '', { ...codes, ...garderie }, 'A M V'],
  ['sick, without punches', away, 'M', { ...codes, ...garderie }, 'A V Attente'],
  ['there, without punches', here, 'P', { ...codes, ...garderie }, 'R'],
  ['there as a replacement', { ...here, ...remplacement }, 'R', { ...codes, ...garderie }, 'P'],
  ['there at school, without punches', here, 'P', { ...codes, ...ecole }, ''],
])('a child who is %s', (_, etat, code, mode, expected) => {
  const choix: readonly Geste[] = choixOf(etat, code, mode as Parameters<typeof choixOf>[2]);
  expect(choix.join(' ')).toBe(expected);
});
