import { type FilterChoice, all, allAlpha, archive, everyLetter, narrow } from './groups.ts';

const lapins = { id: 'g1', nom: 'Lapins' };
const renards = { id: 'g2', nom: 'Renards' };
const groups = [allAlpha, lapins, renards, all, archive];
const items = [
  { id: 1, nomcomplet: 'Émile L’Heureux', groupe: 'g1' },
  { id: 2, nomcomplet: 'Œdipe Roy', groupe: 'g1', statut: 208 },
  { id: 3, nomcomplet: 'Zoé Xu', groupe: 'g2', statut: 209 },
  { id: 4, nomcomplet: 'Eva Roy', groupe: 'ancien', statut: 220 },
  { id: 5, nomcomplet: null, groupe: 'g2', statut: 208 },
];
const tests = {
  isPartOfGroup: ({ groupe }: (typeof items)[number], id: string) => groupe === id,
  isPartOfGroupArchive: ({ statut }: (typeof items)[number]) => (statut ?? 208) !== 208,
};

test.each<[string, Partial<FilterChoice>, number[]]>([
  ['a group, with its inactive children', { groupe: renards }, [3, 5]],
  ['everybody active, also without a status', { groupe: all }, [1, 2, 5]],
  ['the archive', { groupe: archive }, [3, 4]],
  ['a letter with or without accent', { letter: 'E' }, [1]],
  ['a letter of a ligature', { letter: 'O' }, [2]],
  ['every letter: also the inactive ones whom a group still holds', {}, [1, 2, 5, 3]],
  ['a name without its accents and apostrophe', { groupe: all, word: 'lheureux emile' }, [1]],
  ['a name that is not in the group', { groupe: renards, word: 'Émile L’Heureux' }, []],
])('a list is narrowed to %s', (_, choice, expected) => {
  const full = { groupe: allAlpha, letter: everyLetter, word: '', ...choice };
  expect(narrow(items, groups, full, tests).map(({ id }) => id)).toEqual(expected);
});
