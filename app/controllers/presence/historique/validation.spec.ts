import { codeJour } from '#domain/entities/codes';
import type { JourSemaine } from '#domain/rules/semaineEnfant';
import { drapeauDe, examinerJournee, type Ligne, type Reperes } from './validation.ts';

const jour = (code: string): JourSemaine => ({
  date: '2026-03-04T00:00:00',
  code,
  code_histo: '',
  installation_id: 1,
  mf_id: 'g1',
  errors: [],
  heures: '',
  count: 1,
});
const reperes = (more: Partial<Reperes> = {}): Reperes => ({
  ententes: [jour('P')],
  installations: new Map([
    [1, { nom: 'Érables', heure_fermeture: 'PT18H' }],
    [2, { nom: 'Rivière', heure_fermeture: null }],
  ]),
  groupes: new Map([['g1', 'Oursons']]),
  puceVue: null,
  aujourdhui: '2026-03-09',
  ...more,
});
let id = 1;
const at = (heure: string) => (heure ? new Date(`2026-03-04T${heure}`) : null);
const sejour = (debut: string, fin: string, more: Partial<Ligne> = {}): Ligne => ({
  id: id++,
  start_time: at(debut),
  end_time: at(fin),
  statut: 0,
  horairecode_id: codeJour.presence,
  installation_id: 1,
  mf_id: 'g1',
  ...more,
});
const absence = (): Ligne =>
  sejour('00:00', '', { statut: 2, horairecode_id: codeJour.absence, horairecode: { code: 'A' } });

const autre = 'Une autre transaction a été détectée pour cette journée.';
const depart = 'Une heure de départ doit être sélectionnée.';

test.each<[string, Ligne[], string[], string[], Partial<Reperes>?]>([
  ['an ordinary day', [sejour('08:00', '16:00')], [], []],
  ['an absence needs no departure', [absence()], [], []],
  ['no departure', [sejour('08:00', '')], [depart], []],
  [
    'wrong order',
    [sejour('16:00', '08:00')],
    ["L'heure d'arrivée doit être plus petite que l'heure de départ."],
    [],
  ],
  ['departure at closing time', [sejour('09:00', '18:00')], [], []],
  [
    'departure after closing time',
    [sejour('09:00', '18:01')],
    [],
    ["L'heure de départ se situe après l'heure de fermeture: 18:00"],
  ],
  ['ten hours', [sejour('07:00', '17:00')], [], []],
  ['a minute more', [sejour('07:00', '17:01')], [], ['Plus de 10h pour cette journée.']],
  ['stays that touch', [sejour('08:00', '12:00'), sejour('12:00', '17:00')], [autre], []],
  ['stays apart', [sejour('08:00', '12:00'), sejour('12:01', '17:00')], [], []],
  ['an absence beside a stay', [sejour('08:00', '12:00'), absence()], [autre], []],
  ['no length', [sejour('08:00', '08:00')], [], ['Présence avec une durée à zéro.']],
  [
    'elsewhere than agreed',
    [sejour('08:00', '16:00', { installation_id: 2, mf_id: 'g2' })],
    [],
    [
      "L'installation ne correspond pas à l'entente de service: Érables",
      "Le groupe ne correspond pas à l'entente de service: Oursons",
    ],
  ],
  [
    'a day without agreement',
    [sejour('08:00', '16:00')],
    [],
    ["Aucune présence n'était prévue selon l'entente de service."],
    { ententes: [jour('')] },
  ],
  [
    'a holiday',
    [sejour('08:00', '16:00')],
    [],
    ["Aucune présence n'était prévue selon l'entente de service."],
    { ententes: [jour('F')] },
  ],
  ['a day off on a holiday', [absence()], [], [], { ententes: [jour('F')] }],
  [
    'a presence in place of a replacement',
    [sejour('08:00', '16:00')],
    [],
    ['Un remplacement était prévu pour cette journée.'],
    { ententes: [jour('R')] },
  ],
  [
    'a badge that was left at home',
    [sejour('08:00', '16:00')],
    [],
    ["La puce n'a pas été détectée depuis le 2026-03-03 16:10"],
    { puceVue: new Date('2026-03-03T16:10') },
  ],
  ['a badge seen later', [sejour('08:00', '16:00')], [], [], { puceVue: new Date('2026-03-05T16:10') }],
])('a record held against its day: %s', (_, lignes, errors, warnings, more) => {
  expect(examinerJournee(lignes[0]!, reperes(more), lignes)).toEqual({ errors, warnings });
});

test('where the export stands counts more than what is wrong', () => {
  const examen = { errors: ['x'], warnings: ['y'] };
  expect([0, 1, 2, 5].map((imported) => drapeauDe(imported, examen)?.code)).toEqual(['E', 'C', 'T', 'E']);
  expect(drapeauDe(0, { errors: [], warnings: ['y'] })?.code).toBe('A');
  expect(drapeauDe(0, { errors: [], warnings: [] })).toBeNull();
});
