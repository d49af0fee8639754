/*
 * Checks how rows, models, holidays and employment dates combine into the week that semaineDe
 * builds, along with the smaller rules for availability, periods and refused drags. Most tests
 * start from the same single Monday with three employees, where Eva alone has models, and override
 * just the data they are about. Shifts are compared by short keys, so an expectation also fixes
 * their order.
 */
import type { Disponibilite } from '#domain/rules/dispos';
import type { Horaire } from '../service/temps.ts';
import { refusDe } from './deplacement.ts';
import type { OptionsHoraire } from './options.ts';
import { dispoDuJour, type Donnees, emploiDe, periodeDe, type PeriodeHoraire, semaineDe } from './semaine.ts';

/**
 * Without a zone in the text, the date is read as local time, so midnight here is local midnight.
 */
const day = (date: string, time = '00:00') => new Date(`${date}T${time}:00`);
const lundi = day('2026-01-05');
const periode = {
  id: 1,
  date_debut: day('2025-12-31'),
  date_fin_periode: day('2026-03-31'),
} as PeriodeHoraire;
const options: OptionsHoraire = {
  code: true,
  heures: true,
  installation: true,
  groupe: false,
  note: false,
  photo: false,
  ordre: 0,
};

/** Eva follows two models each Monday: mornings and evenings. */
const modele = (id: number, hours: number) => ({
  horaire_base: { id, horaire_periode_id: 1, personne_generate_id: 'eva', cycle_horaire: 7 },
  jour: {
    horaire_base_id: id,
    semaine: 1,
    jour: 1,
    debut: new Date(2000, 0, 1, hours),
    fin: new Date(2000, 0, 1, hours + 4),
    installation_id: 5,
  },
});
/**
 * Eva works 08:00 to 12:00 by model 10 and 17:00 to 21:00 by model 11.
 */
const [matin, soir] = [modele(10, 8), modele(11, 17)];
/**
 * A row of Eva's on that Monday, tied to no model and without hours; the values given override
 * this.
 */
const row = (id: number, values: object) =>
  ({
    id,
    type: 0,
    horaire_periode_id: 1,
    start_time: lundi,
    personne_id: 'eva',
    horaire_base_id: null,
    debut: null,
    ...values,
  }) as unknown as Horaire;

/**
 * `more` replaces whole entries of the data, so a test that passes `employes` has nobody else in
 * its week.
 */
function semaine(
  horaires: readonly Horaire[],
  more: Partial<Record<keyof Donnees, unknown>> = {},
  ordre: 0 | 1 = 0,
) {
  const donnees = {
    periode,
    jours: [lundi],
    employes: [{ id: 'ada' }, { id: 'eva' }, { id: 'zoe' }],
    horaires,
    modeles: [matin.horaire_base, soir.horaire_base],
    joursModeles: [matin.jour, soir.jour],
    feries: new Map(),
    disponibilite: (_: string, date: Date) => ({ date, dispo: false }),
    // Eva and Zoe tie at 900 and Ada falls back to 0, which the test of the sort order relies on.
    anciennete: (id: string) => ({ eva: 900, zoe: 900 })[id] ?? 0,
    isOfInstallation: (id: string) => id !== 'eva',
    installation_id: 5,
    ...more,
  } as unknown as Donnees;
  return semaineDe(donnees, { ...options, ordre });
}
/**
 * Keys are "m" with the id of the model or "h" with the id of the row. Somebody without a row in
 * the week gives undefined.
 */
const shown = (horaires: readonly Horaire[], who = 'eva') =>
  semaine(horaires)
    .personnes.find(({ personne }) => personne.id === who)
    ?.days[0]!.horairesToShow.map(({ key }) => key);

test('rows stand in for the shifts of their models, also once somebody else has them', () => {
  expect(shown([])).toEqual(['m10', 'm11']);
  // Tied to model 10, the row takes the place of m10. Its start at 18:00 puts it after m11, which
  // starts at 17:00.
  const absence = row(3, { horaire_base_id: 10, debut: day('2026-01-05', '18:00') });
  expect(shown([absence])).toEqual(['m11', 'h3']);
  const given = row(3, { horaire_base_id: 10, personne_id: 'ada' });
  expect([shown([given]), shown([given], 'ada')]).toEqual([['m11'], ['h3']]);
  // A row of another period neither shows nor replaces a model, although its day is the one shown.
  expect(shown([row(4, { horaire_periode_id: 2 })])).toEqual(['m10', 'm11']);
});

test('a closed day pays the work of the models under its own code, also beside a training, but no second absence', () => {
  const ferie = { id: 9, code: 'FE' };
  // Hides the outer helper of the same name: here the code stands beside the key, and the Monday
  // is a holiday.
  const shown = (horaires: readonly Horaire[], more: object = { ferie }) =>
    semaine(horaires, { feries: new Map([['2026-01-05', 'Congé']]), ...more })
      .personnes.find(({ personne }) => personne.id === 'eva')
      ?.days[0]!.horairesToShow.map(({ key, horairecode }) => `${key} ${horairecode?.code}`);
  expect(shown([])).toEqual(['m10 FE', 'm11 FE']);
  // Without a code for holidays the shifts of the models stay, with no code.
  expect(shown([], {})).toEqual(['m10 undefined', 'm11 undefined']);
  const matinee = { debut: day('2000-01-01', '07:00'), fin: day('2000-01-01', '12:00') };
  // The row from 07:00 to 12:00 overlaps the morning model, 08:00 to 12:00, but it is no absence,
  // so the holiday code is still shown for both models.
  expect(shown([row(3, matinee)])).toEqual(['h3 undefined', 'm10 FE', 'm11 FE']);
  const conge = { type: 1, code: 'CO' };
  // The same hours as an absence drop m10, which they overlap; m11 in the evening stays.
  expect(shown([row(3, { ...matinee, horairecode: conge })])).toEqual(['h3 CO', 'm11 FE']);
  const joursModeles = [{ ...matin.jour, horairecode: conge }, soir.jour];
  // A model day that is itself an absence keeps its own code instead of taking that of the
  // holiday.
  expect(shown([], { ferie, joursModeles })).toEqual(['m10 CO', 'm11 FE']);
});

test('models give no shift before the first day of their employee or after her last one', () => {
  // Counts the model shifts of the Monday; having no row at all counts as 0 too.
  const quarts = (more: Parameters<typeof semaine>[1]) =>
    semaine([], more).personnes.find(({ personne }) => personne.id === 'eva')?.days[0]!.modeles.length ?? 0;
  const eva = (dates: { date_embauche?: Date; date_depart?: Date }) => ({
    employes: [{ id: 'eva', ...dates }],
    installation_id: 5,
  });
  const [dimanche, mardi] = [day('2026-01-04'), day('2026-01-06')];
  // Leaving on the Monday itself keeps both shifts, leaving the day before keeps none.
  expect([lundi, dimanche].map((date_depart) => quarts(eva({ date_depart })))).toEqual([2, 0]);
  expect([lundi, mardi].map((date_embauche) => quarts(eva({ date_embauche })))).toEqual([2, 0]);
});

test('somebody belongs to the house from her first day to her last one', () => {
  const ada = { id: 'ada', date_embauche: day('2026-01-05'), date_depart: day('2026-01-06') };
  // Eva has neither date, which leaves her employment open at both ends.
  const isEmployed = emploiDe([ada, { id: 'eva', date_embauche: null, date_depart: null }]);
  // Asked at 17:00, though the dates stand at midnight: the last day must count to its end.
  const days = ['2026-01-04', '2026-01-05', '2026-01-06', '2026-01-07'].map((date) => day(date, '17:00'));
  expect(days.map((date) => isEmployed('ada', date))).toEqual([false, true, true, false]);
  expect(days.every((date) => isEmployed('eva', date))).toBe(true);
});

test('who has a row: those of the installation, by name or by seniority', () => {
  const ids = (...args: Parameters<typeof semaine>) =>
    semaine(...args).personnes.map(({ personne }) => personne.id);
  // Eva is not on the list of installation 5, but her models work there, which gives her a row.
  // With installation 6 that reason is gone.
  expect(ids([])).toEqual(['ada', 'eva', 'zoe']);
  expect(ids([], { installation_id: 6 })).toEqual(['ada', 'zoe']);
  expect(ids([], {}, 1)).toEqual(['eva', 'zoe', 'ada']);
});

test('shifts that wait for somebody stand apart; a row is as high as its fullest day', () => {
  const { depourvus, personnes } = semaine([1, 2, 3].map((id) => row(id, { personne_id: null })));
  // Three waiting shifts take six lines, two for each.
  expect([depourvus.days[0]!.horairesToShow.length, depourvus.lines]).toEqual([3, 6]);
  // Eva's two model shifts take four lines, and an empty row still has two. The grid turns these
  // into 4 * 23 + 7 = 99 and 2 * 23 + 7 = 53.
  expect(personnes.map(({ lines }) => lines)).toEqual([2, 4, 2]);
});

/**
 * An empty start means no time at all; an empty end just leaves the end open.
 */
const hours = (debut: string, fin: string) => ({
  debut: debut ? day('2000-01-01', debut) : null,
  fin: fin ? day('2000-01-01', fin) : null,
  noTime: !debut,
});
test.each([
  ['without a week of her own', { dispo: false }, '✕'],
  ['her usual hours', { dispo: true, ...hours('07:00', '18:00') }, '07:00 à 18:00'],
  [
    'free on a day off',
    { dispo: true, exception: { dispo: true, ...hours('09:00', '') }, ...hours('09:00', '') },
    '',
  ],
  [
    'a long absence counts on weekdays that it does not name',
    {
      dispo: true,
      ...hours('07:00', '18:00'),
      lts: [{ dispo: true, note: null, ...hours('08:00', '12:00') }],
    },
    '✕ 08:00 à 12:00',
  ],
])('availability: %s', (_, record, expected) => {
  const { dispo, heures } = dispoDuJour({ date: lundi, ...record } as Disponibilite<never>);
  // Joins the mark and the hours into one text; the empty array vanishes when flattened, so
  // somebody available without hours gives an empty text.
  expect([dispo ? [] : '✕', ...heures].flat().join(' ')).toBe(expected);
});

test('the first and the last day of a period belong to it', () => {
  // Gives the id of the period, or undefined for a day just outside it.
  const of = (date: string) => periodeDe([periode], [day(date)])?.id;
  expect(['2025-12-30', '2025-12-31', '2026-03-31', '2026-04-01'].map(of)).toEqual([
    undefined,
    1,
    1,
    undefined,
  ]);
});

// The columns are the dragged entry, who it is dropped on, the day, and the refusal, where null
// means that the move is allowed. An entry without `horaire` comes from a model and has no row to
// move.
test.each([
  ['to another employee', { horaire: row(1, {}) }, 'ada', '2026-01-05', null],
  ['a shift of a model', {}, 'ada', '2026-01-05', /Impossible|impossible de la déplacer/],
  ['to another day', { horaire: row(1, {}) }, 'ada', '2026-01-06', /dans une autre journée/],
  [
    'an absence to nobody',
    { horaire: row(1, {}), horairecode: { type: 1 } },
    null,
    '2026-01-05',
    /une absence/,
  ],
])('dragging %s', (_, entree, personneId, date, refusal) => {
  // Each drag starts from Eva on the Monday.
  const answer = refusDe({ personneId: 'eva', date: lundi, entree } as never, {
    personneId,
    date: day(date),
  });
  if (refusal) expect(answer).toMatch(refusal);
  else expect(answer).toBeNull();
});
