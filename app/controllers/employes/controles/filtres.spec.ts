import type { Controle } from './controlesService.ts';
import { filterControles } from './filtres.ts';

const controle = (id: number, more: Partial<Controle>): Controle => ({
  id,
  personneId: String(id),
  completeName: '',
  dueDate: null,
  note: null,
  rappelStatut: 0,
  fonctionsId: [],
  ...more,
});
const all = [
  controle(1, { rappelStatut: 1, statutId: 11, fonctionsId: [7, 8] }),
  controle(2, { rappelStatut: 2, statutId: 1, fonctionsId: [7] }),
  controle(3, { statutId: 18 }),
];

test.each([
  ['everything', 0, 0, [1, 2, 3]],
  ['a function leaves out those who have none', 0, 7, [1, 2]],
  ['a reminder, whatever the status', 1, 0, [1]],
  ['a status, whatever the reminder', 4, 0, [2]],
  ['both', 2, 8, []],
])('the list of checks: %s', (_, filtre, fonction, ids) =>
  expect(filterControles(all, filtre, fonction).map(({ id }) => id)).toEqual(ids),
);
