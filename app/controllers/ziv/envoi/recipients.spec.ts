import { expect, test } from 'vitest';
import { type Selection, parents, types, validateSend, withInstallations } from './recipients.ts';

const [erables, pins] = [1, 2].map((id) => ({ id, nom: `Installation ${id}`, ville: null }));
const sansGroupe = { id: 3, nom: 'Installation 3', ville: null };
const groupes = ['a', 'b', 'c'].map((id, i) => ({ id, nom: id, installationId: i < 2 ? 1 : 2 }));
const one: Selection = { types: [parents], installations: [erables!], groupes: [groupes[0]!] };

test('the groups of an installation come and go with it, and those of others stay', () => {
  const both = withInstallations(one, [pins!], true, groupes);
  expect(both.groupes).toEqual([groupes[0], groupes[2]]);
  expect(withInstallations(both, [erables!], false, groupes)).toEqual({
    ...one,
    installations: [pins],
    groupes: [groupes[2]],
  });
  expect(withInstallations(one, [erables!, pins!], true, groupes).groupes).toEqual(groupes);
});

test.each([
  ['all is there', one, 'Fermé', 0],
  ['employees need no group', { ...one, types: [types[1]!], groupes: [] }, 'Fermé', 0],
  ['parents need one', { ...one, groupes: [] }, 'Fermé', 1],
  [
    'parents of a school without groups need none',
    { ...one, installations: [sansGroupe], groupes: [] },
    'Fermé',
    0,
  ],
  ['nothing at all', { types: [], installations: [], groupes: [] }, ' ', 3],
])('what is missing is told: %s', (_, selection, message, problems) => {
  expect(validateSend(selection, message, groupes)).toHaveLength(problems);
});
