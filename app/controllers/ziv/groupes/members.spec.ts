import { expect, test } from 'vitest';
import { fromPicker, toPicker } from './members.ts';

const member = { nom: 'Traiteur', email: 'a@x.ca', note: 'Le mardi', personneId: '-1' };

test('members keep their notes through the choice of contacts', () => {
  const chosen = [
    { id: '-1', name: 'Traiteur', email: 'a@x.ca' },
    { id: 'gc-1-9', name: 'Entretien', email: 'b@x.ca' },
  ];
  const members = fromPicker(chosen, [{ ...member, id: 4 }]);
  expect(members.map(({ note }) => note)).toEqual(['Le mardi', '']);
  // Who came from another group is found there until this one is saved, and then here.
  expect(toPicker(2, members)[1]!.id).toBe('gc-1-9');
  expect(toPicker(2, [{ ...members[1]!, id: 7 }])[0]!.id).toBe('gc-2-7');
});
