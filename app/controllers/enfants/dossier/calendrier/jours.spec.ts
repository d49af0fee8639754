import { type DonneesCalendrier, codesDuJour, joursDuMois } from './jours.ts';

const horaire = (values: object) =>
  ({
    horairecode_id: 240,
    horairecode_color: '#FF6C1685',
    horairecode_font_color: '#FFFFFFFF',
    ...values,
  }) as never;
const jour = (dateVariable: string, has_entente: boolean, ...horaires: never[]) => ({
  dateVariable,
  entente: { has_entente },
  horaires,
});
const mois = (values: Partial<DonneesCalendrier> = {}) =>
  joursDuMois({
    year: 2026,
    month: 5,
    now: new Date(2026, 5, 10, 15),
    jours: [],
    exceptions: new Set(),
    isPresentToday: false,
    estSonde: () => false,
    ...values,
  });
const at = (day: string, values: Partial<DonneesCalendrier>) => mois(values).find((one) => one.jour === day)!;

test.each([
  ['that starts on a Monday', 2026, 5, '2026-06-01'],
  ['that starts on a Sunday', 2026, 1, '2026-01-26'],
])('a month %s shows six whole weeks', (_, year, month, first) => {
  const days = mois({ year, month });
  expect([days.length, days[0]!.jour]).toEqual([42, first]);
});

test.each<[string, Partial<DonneesCalendrier>, object]>([
  ['nothing is known', {}, { isAttendu: false }],
  ['the agreement expects her', { jours: [jour('2026-06-12', true)] }, { isAttendu: true }],
  [
    'a survey asks',
    { jours: [jour('2026-06-12', true)], estSonde: () => true },
    { isAttendu: true, background: '#ECF0F1' },
  ],
  [
    'a survey asks anew, beside a note',
    {
      jours: [jour('2026-06-12', true, horaire({ id: 5, horairecode_id: 244, note_employe: 'Vaccin' }))],
      estSonde: () => true,
    },
    { isAttendu: true, background: '#ECF0F1' },
  ],
  [
    'a code holds, whatever the rest says',
    { jours: [jour('2026-06-12', true, horaire({}))], estSonde: () => true },
    { background: '#6C1685', color: '#FFFFFF' },
  ],
])('the look of a day when %s', (_, values, expected) =>
  expect(at('2026-06-12', values).look).toEqual(expected),
);

test('a holiday has its name, or says that it is one, and takes no code', () => {
  const jours = [
    jour('2026-06-24', true, horaire({ horairecode_id: 242, description: 'Fête nationale' })),
    jour('2026-06-25', true, horaire({ horairecode_id: 242 })),
  ];
  expect(['2026-06-24', '2026-06-25'].map((day) => at(day, { jours }).ferie)).toEqual([
    'Fête nationale',
    'Jour Férié',
  ]);
  expect(codesDuJour(at('2026-06-24', { jours }))).toEqual([]);
  const maison = horaire({ id: null, horairecode_id: 242, description: 'Fête nationale' });
  const note = horaire({ id: 5, description: 'Absente le lendemain' });
  const ferme = [[maison], [maison, note]].map((rows) =>
    at('2026-06-24', { jours: [jour('2026-06-24', true, ...rows)] }),
  );
  expect(ferme.map(({ ferie, noteCPE }) => [ferie, noteCPE])).toEqual([
    ['Fête nationale', ''],
    ['Fête nationale', 'Absente le lendemain'],
  ]);
});

test.each<[string, string, Partial<DonneesCalendrier>, string]>([
  ['to come', '2026-06-12', {}, 'AMVC'],
  ['that a survey asks about', '2026-06-12', { estSonde: () => true }, 'AVC'],
  ['with a code', '2026-06-12', { exceptions: new Set(['2026-06-12']) }, ''],
  ['gone by', '2026-06-09', {}, ''],
  ['today', '2026-06-10', {}, 'AMVC'],
  [
    'whose code a parent has taken back beside a note of the staff',
    '2026-06-12',
    {
      estSonde: () => true,
      exceptions: new Set(['2026-06-12']),
      jours: [jour('2026-06-12', true, horaire({ id: 5, horairecode_id: 244, description: 'Vaccin' }))],
    },
    'AVC',
  ],
  [
    'whose code the office has taken back beside a note',
    '2026-06-12',
    {
      exceptions: new Set(['2026-06-12']),
      jours: [jour('2026-06-12', true, horaire({ id: 5, horairecode_id: 244, note_employe: 'Vaccin' }))],
    },
    'AMVC',
  ],
  ['today, and she is there', '2026-06-10', { isPresentToday: true }, ''],
])('a day %s offers its codes', (_, day, values, letters) =>
  expect(
    codesDuJour(at(day, values))
      .map(({ letter }) => letter)
      .join(''),
  ).toBe(letters),
);
