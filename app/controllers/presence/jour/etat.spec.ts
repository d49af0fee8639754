/*
 * Runs etatPersonne on hand-made rows of a single day and checks the state that comes out. A case
 * names only the rows that matter to it; etat completes them with defaults that count for that day
 * and site, and lays changes over the shared context. For the tables, said condenses the result
 * into a short text, so that state, code and times are compared at once. The later tests read
 * single fields instead.
 */
import { type Contexte, type Personne, etatPersonne } from './etat.ts';

/**
 * Without a zone the text is read as local time, as hour prints it, so the expected times hold in
 * whatever zone the tests run.
 */
const at = (time: string) => new Date(`2026-03-02T${time}`);
/**
 * Lookups take only rows whose bc_id is -1. The last row shares the code P but has bc_id 7, so
 * neither its code nor its id 9 may find it.
 */
const codes = [
  { id: 240, code: 'A', description: 'Absence', bc_id: -1, color: '#FFD64545', font_color: '#FFFFFFFF' },
  { id: 244, code: 'P', description: 'Présence', bc_id: -1, color: '#FF3F8F5B', font_color: '#FFFFFFFF' },
  { id: 245, code: 'R', description: 'Remplacement', bc_id: -1, color: null, font_color: null },
  { id: 967, code: 'C', description: 'Présence confirmée', bc_id: -1 },
  { id: 9, code: 'P', description: 'Planification', bc_id: 7 },
];
/**
 * Only lea has an agreement; max is in neither map, so without rows nothing expects him. A row
 * counts from jour on and up to, but not including, demain.
 */
const contexte = {
  jour: at('00:00'),
  demain: new Date('2026-03-03T00:00'),
  isSchool: false,
  serviceId: null,
  installationId: 100,
  codes,
  contrats: new Map([['lea', [{ service_id: null }]]]),
  contratDetails: new Map([['lea', [{ service_id: null, type_presence: 0 }]]]),
};

interface Day {
  readonly arrivees?: readonly string[];
  readonly departs?: readonly string[];
  readonly presences?: readonly object[];
  readonly horaires?: readonly object[];
  readonly id?: string;
}
/**
 * Passes the filters for day, period and installation, so a row drops out only through what its
 * case overrides. Punches are filtered by date, records and plans by start_time.
 */
const day = { date: at('00:00'), start_time: at('00:00'), service_id: null, installation_id: 100 };
/**
 * The case's own fields are spread last and win over the defaults. A change replaces a whole
 * member of the context: a new contrats map drops lea's usual agreement.
 */
const etat = ({ arrivees = [], departs = [], presences = [], horaires = [], id = 'lea' }: Day, change = {}) =>
  etatPersonne(
    {
      id,
      personne_type_id: -1,
      presence_debuts: arrivees.map((time) => ({ ...day, debut: at(time) })),
      presence_fins: departs.map((time) => ({ ...day, fin: at(time) })),
      presence_histo: presences.map((row) => ({ ...day, supprimer: false, ...row })),
      horaire: horaires.map((row) => ({ ...day, supprimer: false, ...row })),
    } as unknown as Personne,
    { ...contexte, ...change } as unknown as Contexte,
  );

const hour = (time: Date | null) => time?.toTimeString().slice(0, 5) ?? '';
/** State, code and times: "present P 13:00-". */
const said = ({ present, absent, attente, sansHoraire, presenceCourrante: now }: ReturnType<typeof etat>) =>
  [
    present ? 'present' : absent ? 'absent' : !attente ? 'left' : sansHoraire ? 'unknown' : 'awaited',
    attente ? '' : ` ${now.horairecode}`,
    now.start_time ? ` ${hour(now.start_time)}-${hour(now.end_time)}` : '',
  ].join('');

/**
 * For a day code the start time is blanked, so the midnight from the defaults does not show and
 * the text is just "absent A".
 */
const absence = { statut: 2, horairecode_id: 240 };

// Once there is an arrival, punches alone make the stays, which is why a child who comes after an
// absence is present. The last stay decides: 08:00-10:00 and then 13:00 gives "present P 13:00-".
// Id 9 is refused by the lookup and falls back to the code E.
test.each<[string, Day, string]>([
  ['nothing yet', {}, 'awaited'],
  ['nobody expects the child', { id: 'max' }, 'unknown'],
  ['an arrival', { arrivees: ['08:00'] }, 'present P 08:00-'],
  ['an unexpected arrival', { id: 'max', arrivees: ['08:00'] }, 'present P 08:00-'],
  ['gone home', { arrivees: ['08:00'], departs: ['16:00'] }, 'left P 08:00-16:00'],
  ['back after lunch', { arrivees: ['13:00', '08:00'], departs: ['10:00'] }, 'present P 13:00-'],
  [
    'a departure in the minute of the arrival',
    { arrivees: ['10:00'], departs: ['10:00'] },
    'present P 10:00-',
  ],
  ['two arrivals in a row', { arrivees: ['08:00', '09:00'], departs: ['12:00'] }, 'left P 08:00-12:00'],
  ['two departures in a row', { arrivees: ['08:00'], departs: ['11:00', '10:00'] }, 'left P 08:00-10:00'],
  ['only a departure', { departs: ['10:00'] }, 'awaited'],
  ['an absence', { presences: [absence] }, 'absent A'],
  ['an absence taken back', { presences: [{ ...absence, supprimer: true }] }, 'awaited'],
  ['an absence, and then the child comes', { presences: [absence], arrivees: ['09:00'] }, 'present P 09:00-'],
  [
    'an absence of yesterday',
    { presences: [{ ...absence, start_time: new Date('2026-03-01T00:00') }] },
    'awaited',
  ],
  ['an absence at the other site', { presences: [{ ...absence, installation_id: 101 }] }, 'awaited'],
  [
    'a badge board made the record',
    { presences: [{ statut: 0, horairecode_id: 244, start_time: at('07:30'), end_time: null }] },
    'present P 07:30-',
  ],
  ['a replacement', { horaires: [{ horairecode_id: 245 }], arrivees: ['08:00'] }, 'present R 08:00-'],
  ['a code that the client made', { presences: [{ statut: 2, horairecode_id: 9 }] }, 'absent E'],
])('%s', (_, given, expected) => expect(said(etat(given))).toBe(expected));

const ailleurs = { statut: 0, installation_id: 101, start_time: at('08:00') };
const entente = { service_id: null };

// An open stay elsewhere always means not awaited here. One that ended at 12:00 leaves her awaited
// only with a second agreement. "left P" has no times, since the stay is not one of here.
test.each([
  ['there', null, [entente], 'left P'],
  ['there, and awaited here later', null, [entente, entente], 'left P'],
  ['gone home from there', at('12:00'), [entente], 'left P'],
  ['on her way from there', at('12:00'), [entente, entente], 'awaited'],
])('who spends the day at the other site is %s', (_, end_time, ententes, expected) => {
  const contrats = new Map([['lea', ententes]]);
  expect(said(etat({ presences: [{ ...ailleurs, end_time }] }, { contrats }))).toBe(expected);
});

/**
 * Only at a school are periods compared, and then a null period does not match 2: lea's usual
 * agreement no longer expects her.
 */
const midi = { isSchool: true, serviceId: 2 };

test.each<[string, Day, object, string]>([
  ['the period of the record', { presences: [{ ...absence, service_id: 2 }] }, midi, 'absent A'],
  ['another period', { presences: [{ ...absence, service_id: 1 }] }, midi, 'unknown'],
  ['expected at another period', {}, midi, 'unknown'],
  [
    'expected at this period',
    {},
    { ...midi, contrats: new Map([['lea', [{ service_id: 1 }, { service_id: 2 }]]]) },
    'awaited',
  ],
])('at school: %s', (_, given, change, expected) => expect(said(etat(given, change))).toBe(expected));

// With a stay or day code of here, its own code decides; the plan counts only while there is none.
// An arrival brings the code P, and a stay elsewhere also cancels the planned C.
test('a parent confirms that the child comes', () => {
  expect(etat({ presences: [{ statut: 2, horairecode_id: 967 }] }).isPresenceConfirmer).toBe(true);
  expect(etat({ horaires: [{ horairecode_id: 967 }] }).isPresenceConfirmer).toBe(true);
  expect(etat({ horaires: [{ horairecode_id: 967 }], arrivees: ['08:00'] }).isPresenceConfirmer).toBe(false);
  expect(etat({ horaires: [{ horairecode_id: 967 }], presences: [ailleurs] }).isPresenceConfirmer).toBe(
    false,
  );
});

test('who is still at another site cannot be recorded here', () => {
  const open = { statut: 0, installation_id: 101, installation: { nom: 'La Rivière' }, end_time: null };
  expect(etat({ presences: [open] })).toMatchObject({
    canEditPresence: false,
    currentPresenceInstallation: 'La Rivière',
  });
  expect(etat({ presences: [{ ...open, end_time: at('12:00') }] }).canEditPresence).toBe(true);
  // A day code is no stay, and who is there in both can leave each of them.
  expect(etat({ presences: [{ ...open, ...absence, installation_id: 101 }] }).canEditPresence).toBe(true);
  expect(etat({ presences: [open], arrivees: ['08:00'] }).canEditPresence).toBe(true);
  // Her departure from there was recorded here, with her arrival.
  const there = {
    presences: [{ ...open, installation_id: 100, start_time: at('08:00') }],
    departs: ['12:00'],
  };
  // Seen from 102, the punch at 100 is not one of here, yet it must still close the open record:
  // same installation, and 12:00 is after 08:00.
  expect(etat(there, { installationId: 102 }).canEditPresence).toBe(true);
});

test('the notes of the day come from its schedule', () => {
  expect(etat({ horaires: [{ description: null, note_employe: 'Part à 15 h' }] })).toMatchObject({
    noteCPE: '',
    noteParent: 'Part à 15 h',
    hasHoraireNote: true,
  });
  expect(etat({ horaires: [{ description: '', note_employe: null }] }).hasHoraireNote).toBe(false);
  // Marking the child absent makes another planned day.
  const both = [{ note_employe: 'Antibiotique à midi' }, { horairecode_id: 240 }];
  // The absence is the later row but carries no text, so the search from the end has to pass over
  // it to reach the parent's note.
  expect(etat({ horaires: both }).noteParent).toBe('Antibiotique à midi');
});
