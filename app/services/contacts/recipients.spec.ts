import {
  type Chosen,
  type Contact,
  type Place,
  type Recipients,
  available,
  choose,
  chooseAll,
  chosenBefore,
  chosenRows,
  declined,
  placesOf,
  result,
  sections,
  typedContact,
  unchoose,
} from './recipients.ts';

const contact = (id: string, email: string | null = `${id}@demo.example`): Contact => ({
  id,
  name: id,
  email,
});
const erables = { id: 1, name: 'Érables' };
const riviere = { id: 2, name: 'Rivière' };
const mere = contact('mère');
const pere = contact('père', null);
const recipients: Recipients = {
  employes: [
    { ...contact('Anne'), statut: 208, installations: [erables] },
    { ...contact('Marc'), statut: 208, installations: [erables, riviere] },
    { ...contact('Zoé'), statut: 209, installations: [riviere] },
  ],
  users: [contact('Anne'), contact('Direction')],
  children: [
    { id: 'c1', name: 'Léa', status: [0], groups: ['lapins'], parents: [{ ...mere }, { ...pere }] },
    { id: 'c2', name: 'Noé', status: [-1, 1], groups: ['renards'], parents: [{ ...mere }] },
    { id: 'c3', name: 'Ève', status: [0], groups: ['renards'], parents: [contact('autre père', null)] },
  ],
  groupContacts: [
    { ...contact('gc-5-1'), groupContact: { id: 5, name: 'Comité' } },
    { ...contact('gc-6-1'), groupContact: { id: 6, name: 'Fournisseurs' } },
  ],
  installations: [
    { ...erables, groups: [{ id: 'lapins', name: 'Lapins' }] },
    { ...riviere, groups: [] },
    { ...erables, groups: [{ id: 'renards', name: 'Renards' }] },
  ],
};
const none: Chosen = new Set();
const names = (rows: readonly { name: string }[]) => rows.map(({ name }) => name);
const at = (section: Place['section'], sub?: Place['sub'], subSub?: Place['subSub']): Place => ({
  section,
  sub,
  subSub,
  text: '',
});
const child = (name: string) => recipients.children.find((one) => one.name === name)!;

test.each([
  ['employees of a status', at(sections.employe), {}, ['Anne', 'Marc']],
  ['employees of a site', at(sections.employe, 2), {}, ['Marc']],
  ['users, whatever their status', at(sections.user), { employe: 209 }, ['Anne', 'Direction']],
  ['current children', at(sections.child), {}, ['Ève', 'Léa']],
  ['upcoming children', at(sections.child), { child: 1 }, ['Noé']],
  ['children of all groups of a site', at(sections.child, 1), {}, ['Ève', 'Léa']],
  ['children of a group', at(sections.child, 1, 'lapins'), {}, ['Léa']],
  ['members of a group of contacts', at(sections.groupContacts, 6), {}, ['gc-6-1']],
])('offered: %s', (_, place, statuts, expected) => {
  expect(names(available(recipients, place, { employe: 208, child: 0, ...statuts }, none))).toEqual(expected);
});

test('the tree names each site once, with the groups of all its entries', () => {
  expect(names(placesOf(recipients, true).map(({ text }) => ({ name: text })))).toEqual([
    ...['Utilisateur', 'Enfant', 'Érables', 'Lapins', 'Renards', 'Rivière'],
    ...['Groupe de contacts', 'Comité', 'Fournisseurs'],
  ]);
});

test('a child is chosen with its parents, who are those of its brothers and sisters too', () => {
  const chosen = choose(recipients, none, [child('Léa')]);
  expect(names(chosenRows(recipients, chosen))).toEqual(['Léa', 'Noé']);
  expect(names(result(recipients, chosen))).toEqual(['mère', 'père']);
  expect(unchoose(recipients, chosen, [child('Noé')]).size).toBe(1);
});

test('who declines what goes to many is chosen by hand alone, and the list says so', () => {
  const tante = { ...contact('tante'), declines: true };
  const noe = { ...child('Noé'), parents: [mere, tante] };
  const all = { ...recipients, children: [noe, child('Ève')] };
  const whole = chooseAll(all, none, all.children);
  expect(names(result(all, whole))).toEqual(['mère', 'autre père']);
  expect(names(result(all, choose(all, none, [noe])))).toEqual(['mère', 'tante']);
  expect(names(result(all, chooseAll(all, new Set([tante]), all.children)))).toContain('tante');
  expect([noe, tante, mere].map(declined)).toEqual([
    '«\u00a0Envoi de courriel\u00a0» décoché\u00a0: tante',
    '«\u00a0Envoi de courriel\u00a0» décoché',
    '',
  ]);
});

test('parents without an address are not one and the same', () => {
  const chosen = choose(recipients, none, [child('Ève')]);
  expect(names(result(recipients, chosen))).toEqual(['autre père']);
});

test('with one of two parents chosen, a child stands in both lists', () => {
  const chosen = new Set([child('Léa').parents[0]!]);
  expect(names(chosenRows(recipients, chosen))).toEqual(['Léa']);
  expect(names(available(recipients, at(sections.child), { employe: 208, child: 0 }, chosen))).toContain(
    'Léa',
  );
});

test('those chosen before are found again, each in the first list that knows them', () => {
  const before = [
    { ...contact('x'), personneId: 'Anne' },
    { ...contact('x'), personneId: 'mère' },
    { ...contact('gc-5-1'), personneId: 'parti' },
    { ...contact('x'), personneId: 'inconnu' },
    { id: 'gc-5-2', name: 'Traiteur', email: 'traiteur@demo.example', personneId: '-1' },
  ];
  const chosen = chosenBefore(recipients, before);
  const found = result(recipients, chosen);
  expect(found.map(({ id, name }) => `${id} ${name}`)).toEqual([
    'Anne Anne',
    'gc-5-1 gc-5-1',
    'mère mère',
    // Nobody's draft loses whom no list names any more.
    '-1 x',
    '-1 Traiteur',
  ]);
  expect(found[0]).toBe(recipients.users[0]);
});

test('an address leaves alone, a person from every list', () => {
  const [one, two] = ['a@demo.example', 'b@demo.example'].map(typedContact);
  const chosen = new Set([one!, two!, recipients.users[0]!, recipients.employes[0]!]);
  expect(result(recipients, unchoose(recipients, chosen, [one!, recipients.users[0]!]))).toEqual([two]);
});
