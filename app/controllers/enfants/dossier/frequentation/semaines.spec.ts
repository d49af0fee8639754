import { type Jour, avecCode, ecrireJours, joursOf, suivreJours } from './jours.ts';
import { semaineLibre, semainesEntente } from './semaines.ts';

type Contrat = Parameters<typeof semainesEntente>[0];
type Ligne = Parameters<typeof semainesEntente>[1][number];
type Periodes = Parameters<typeof semainesEntente>[2];

const oursons = { id: 'oursons', nom: 'Les Oursons' };
const renards = { id: 'renards', nom: 'Les Renards' };
const erables = { id: 1, nom: 'Les Érables' };
const contratOf = (values: object = {}) =>
  ({
    periodicite: 1,
    mf_id: oursons.id,
    milieu_familial: oursons,
    installation_id: erables.id,
    installation: erables,
    ...values,
  }) as unknown as Contrat;
const ligne = (values: object) =>
  ({ semaine: 1, mf_id: null, installation_id: null, service_id: null, ...values }) as unknown as Ligne;
const inGroup = (groupe: typeof oursons) => ({ mf_id: groupe.id, milieu_familial: groupe });

const shown = (lignes: readonly Ligne[], contrat = contratOf(), periodes: Periodes = null) =>
  semainesEntente(contrat, lignes, periodes).map(({ semaine_desc, groupe, installation, services }) => [
    semaine_desc,
    groupe,
    installation,
    ...services.map(({ nom, groupe, jours }) =>
      [nom, groupe, jours.map((jour) => jour.code + (jour.groupe && ` ${jour.groupe}`)).join('|')].join(),
    ),
  ]);

test('a week of one group names it once; each day follows its own marks', () => {
  const usual = ligne({ lundi: 1, samedi: 1, samedi_type: 1, dimanche: 1, mardi_type: 1 });
  expect(shown([usual])).toEqual([['Toutes les semaines', 'Les Oursons', 'Les Érables', ',,P|_|_|_|_|R|P']]);
  expect(shown([usual], contratOf({ periodicite: 2 }))[0]![0]).toBe('1');
});

test('two groups in a week stand at their days; weeks come in their order', () => {
  const weeks = [
    ligne({ semaine: 2, vendredi: 1 }),
    ligne({ lundi: 1, ...inGroup(oursons) }),
    ligne({ mardi: 1, ...inGroup(renards) }),
  ];
  const [first, second] = shown(weeks, contratOf({ periodicite: 2 }));
  expect(first).toEqual([
    '1',
    '',
    'Les Érables',
    ',,P Les Oursons|P Les Renards' + '|_ Les Renards'.repeat(5),
  ]);
  expect(second![0]).toBe('2');
});

test('a school daycare shows its periods from morning to evening, also those in which nobody is expected yet', () => {
  const periodes = [
    { id: 3, description: 'Midi', heure_debut: 'PT11H30M' },
    { id: 2, description: 'Soir', heure_debut: 'PT15H30M' },
    { id: 1, description: 'Matin', heure_debut: 'PT7H' },
  ];
  const rows = [
    ligne({ lundi: 1, service_id: 9 }),
    ligne({ lundi: 1, service_id: 2 }),
    ligne({ mardi: 1, service_id: 1 }),
  ];
  expect(shown(rows, contratOf(), periodes)[0]!.slice(1)).toEqual([
    'Les Oursons',
    'Les Érables',
    'Matin,,_|P|_|_|_|_|_',
    'Midi,,_|_|_|_|_|_|_',
    'Soir,,P|_|_|_|_|_|_',
    'Sans période,,P|_|_|_|_|_|_',
  ]);
});

test.each([
  ['between two others', 3, [1, 3], 2],
  ['beside those of a longer cycle', 2, [1, 3], 2],
  ['none when all have days', 2, [1, 2], undefined],
  ['none beside a row without a number', 1, [null], undefined],
])('the next week of an agreement: %s', (_, periodicite, semaines, expected) =>
  expect(
    semaineLibre(
      { periodicite },
      semaines.map((semaine) => ({ semaine })),
    ),
  ).toBe(expected),
);

describe('the days of a week, edited', () => {
  const contrat = contratOf();
  const edit = (rows: Ligne[], change: (jours: readonly Jour[]) => readonly Jour[]) => {
    const removed: Ligne[] = [];
    const added: Ligne[] = [];
    ecrireJours(change(joursOf(rows, contrat)), rows, contrat, {
      create: (lieu) => (added.push(ligne(lieu)), added.at(-1)!),
      remove: (row) => removed.push(row),
    });
    return { removed, added };
  };
  const mardi = (day: Partial<Jour>) => (jours: readonly Jour[]) =>
    jours.map((jour) => (jour.jour === 'mardi' ? { ...jour, ...day } : jour));

  test('a day in another group gets a row of its own, which goes when the day comes back', () => {
    const rows = [ligne({ lundi: 1, mardi: 1 })];
    const { added } = edit(rows, mardi({ mf_id: renards.id }));
    expect(added).toMatchObject([{ mf_id: 'renards', installation_id: 1, mardi: 1 }]);
    expect(rows[0]).toMatchObject({ lundi: 1, mardi: 0 });
    const { removed } = edit([...rows, ...added], mardi({ mf_id: oursons.id }));
    expect([removed, rows[0]!.mardi]).toEqual([added, 1]);
  });

  test('a week without any day stays, to be filled again', () => {
    const rows = [ligne({ lundi: 1 }), ligne({ mardi: 1, ...inGroup(renards) })];
    const { removed } = edit(rows, (jours) => jours.map((jour) => avecCode(jour, 0, contrat)));
    expect([removed, rows[0]!.lundi]).toEqual([[rows[1]], 0]);
  });

  test.each([
    ['all of them', [{ lundi: 1 }, { semaine: 2, mardi: 1 }], 'renards'],
    ['some', [{ lundi: 1 }, { semaine: 2, mardi: 1, mf_id: null }], 'oursons'],
    ['those of the cycle', [{ lundi: 1 }, { mf_id: null }, { semaine: 3, mardi: 1, mf_id: null }], 'renards'],
  ])('an agreement changes group with its days: %s', (_, rows, expected) => {
    const moved = contratOf({ periodicite: 2 });
    suivreJours(
      moved,
      rows.map((row) => ligne({ ...inGroup(renards), ...row })),
    );
    expect(moved.mf_id).toBe(expected);
  });

  test('a new day takes the usual place; another kind of day keeps its own', () => {
    const [lundi, mardi] = joursOf([ligne({ lundi: 1, ...inGroup(renards) })], contrat);
    expect(avecCode(lundi!, 2, contrat)).toMatchObject({ code: 2, mf_id: 'renards' });
    expect(avecCode(mardi!, 1, contrat)).toMatchObject({ code: 1, mf_id: 'oursons' });
  });
});
