import assert from 'node:assert/strict';
import { test } from 'node:test';
import { presenceEnfant } from './presenceEnfant.ts';

const lea = { id: 'lea', personne_type_id: -1, mf_id: 'A' };
const noe = { id: 'noe', personne_type_id: -1, mf_id: 'A' };
const parent = { id: 'parent', personne_type_id: 1, mf_id: 'A' };
const record = (personne: typeof lea, statut: number | null = 0, service_id: number | null = null) => ({
  personne_id: personne.id,
  personne,
  statut,
  service_id,
});
const entente = (personne: typeof lea | null, mf_id = 'A', service_id = 1) => ({
  personne_id: personne?.id ?? 'inconnu',
  personne,
  mf_id,
  service_id,
});

const cases: [
  string,
  Partial<Parameters<typeof presenceEnfant>[0]>,
  [string[], string[], string[]],
  string[]?,
][] = [
  [
    'present, away, expected',
    { presences: [record(lea), record(noe, 2)], ententes: [entente(lea)] },
    [['lea'], ['noe'], []],
  ],
  [
    'confirmed by her parents, and not there yet',
    { presences: [{ ...record(lea, 2), horairecode_id: 967 }], ententes: [entente(lea)] },
    [[], [], ['lea']],
  ],
  ['two stays', { presences: [record(lea), record(lea)] }, [['lea', 'lea'], [], []]],
  ['a record without a status is a presence', { presences: [record(lea, null)] }, [['lea'], [], []]],
  ['no type of person', { types: [], presences: [record(lea)], ententes: [entente(lea)] }, [[], [], ['lea']]],
  ['a type that is not asked for', { presences: [record(parent)] }, [[], [], []]],
  [
    'another period of the day',
    { presences: [record(lea, 0, 2)], ententes: [entente(lea)] },
    [['lea'], [], ['lea']],
  ],
  [
    'an agreement in another group',
    { presences: [record(lea)], ententes: [entente(lea, 'B')] },
    [['lea'], [], []],
    ['lea'],
  ],
  ['an unknown child', { ententes: [entente(null)] }, [[], [], []]],
];

for (const [name, day, expected, expectedInB = []] of cases) {
  test(`attendance of a group: ${name}`, () => {
    const groups = presenceEnfant({
      groupes: [{ id: 'A' }, { id: 'B' }],
      types: [-1],
      ententes: [],
      presences: [],
      ...day,
    });
    const ids = (rows: readonly { readonly personne_id: string | null }[]) =>
      rows.map((row) => row.personne_id);
    const [a, b] = groups.map(({ presences, absences, attentes }) =>
      [presences, absences, attentes].map(ids),
    );
    assert.deepEqual(a, expected);
    assert.deepEqual(b, [[], [], expectedInB]);
  });
}

test('who has no group, or a closed one, stands in the group without an id', () => {
  const tom = { id: 'tom', personne_type_id: -1, mf_id: 'fermé' };
  const zoe = { id: 'zoe', personne_type_id: -1, mf_id: 'A' };
  const groups = presenceEnfant({
    groupes: [{ id: 'A' }, { id: null }],
    types: [-1],
    presences: [record(tom)],
    ententes: [entente(zoe, 'fermé')],
  });
  assert.deepEqual(
    groups.map(({ presences, attentes }) => [...presences, ...attentes].map((row) => row.personne_id)),
    [['zoe'], ['tom']],
  );
});
