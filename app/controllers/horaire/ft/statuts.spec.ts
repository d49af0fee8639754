import {
  type Stats,
  codesDe,
  compter,
  filtresExport,
  ftFilterRow,
  insignesDe,
  insignesDeCodes,
  type Sommaire,
  statutDe,
  textesDe,
} from './statuts.ts';

const ft = (stats: Stats) => ({ personneId: 'r', ...stats });

test.each<[string, Stats, string, string[]]>([
  [
    'submitted as planned',
    { locked: true, hasFtEmpl: true, hasHoraire: true },
    'À approuver',
    ['À approuver'],
  ],
  [
    'submitted, nothing noted, but planned',
    { locked: true, hasHoraire: true },
    'Non-débutée',
    ['Non-débutée'],
  ],
  ['only the manager has rows', { locked: true, hasFt: true }, 'Non-débutée', ['À approuver', 'Non-débutée']],
  ['begun', { hasFtEmpl: true }, 'Non-soumise', ['Non-soumise']],
  ['approved without submission', { hasFtEmpl: true, approuve: true }, 'Approuvée', ['Approuvée']],
  [
    'with payroll',
    { approuve: true, transfert: true, locked: true },
    'Approuvée(Exportée)',
    ['Approuvée (Exportée)'],
  ],
])('state of a timesheet: %s', (_, stats, statut, badges) => {
  expect(statutDe(ft(stats))).toBe(statut);
  expect(insignesDe(ft(stats)).map(({ texte }) => texte)).toEqual(badges);
});

test('filters and their counters agree; payroll splits the approved ones only', () => {
  const [non, oui] = filtresExport;
  const exported = ft({ approuve: true, transfert: true });
  const onlyOfficial = ft({ locked: true, hasFt: true });
  const all = [exported, onlyOfficial] as Sommaire[];
  expect(compter(all)).toMatchObject({ all: 2, all_approved: 1, to_approved: 1, not_started_empl: 1 });
  expect([non, oui].map((one) => ftFilterRow(exported, 'all_approved', one))).toEqual([false, true]);
  expect(ftFilterRow(exported, 'all', non)).toBe(true);
  // Nobody knows anything of her: she has not begun.
  expect(ftFilterRow({}, 'not_started_empl', non)).toBe(true);
  expect([statutDe({}), insignesDe({})[0]!.texte]).toEqual(['', 'Non-débutée']);
});

test('hours are written with their codes in order, then the notes', () => {
  const colours = { color: '#FF112233', font_color: null };
  const codes = insignesDeCodes(['B', 'A', 'C'].map((code, id) => ({ id, code, ...colours })));
  const stats = ft({ hasFt: true, duree: '70h', codes: [0, 1, 2, 9], hasNote: true });
  expect(textesDe(stats, codes)).toEqual({ horaires: '', sommaireHeures: '70h A ,B ,C Notes' });
  // What is only planned has a column of its own.
  const planned = ft({ hasHoraire: true, dureeHoraire: '80h', codesHoraire: [1] });
  expect(textesDe(planned, codes)).toEqual({ horaires: '80h A', sommaireHeures: '' });
  expect(codesDe([1], codes)).toEqual([{ id: 1, code: 'A', color: '#ffffff', background: '#112233' }]);
});

test('what differs from the plan is not approved by itself', () => {
  const submitted = ft({ locked: true, hasFtEmpl: true });
  const passes = (asPlanned: boolean) =>
    ftFilterRow({ ...submitted, asPlanned }, 'approved_auto', filtresExport[0]);
  expect([passes(false), passes(true)]).toEqual([false, true]);
});
