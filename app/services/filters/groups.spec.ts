import { type FilterChoice, all, allAlpha, archive, everyLetter, narrow } from './groups.ts';
import { schoolYear } from './pageHeaderFilterHelper.ts';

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

test.each([
  ['2024-08-26', '2024-09-01', '2023-09-01', '2024-09-01'],
  ['2024-09-02', '2024-09-08', '2024-09-01', '2025-08-31'],
  ['2025-01-06', '2025-01-12', '2024-09-01', '2025-08-31'],
])('the week from %s to %s shows the groups of %s to %s', (from, to, start, end) => {
  const date = (text: string) => new Date(`${text}T12:00`);
  expect(schoolYear(date(from), date(to))).toEqual({ start, end });
});
