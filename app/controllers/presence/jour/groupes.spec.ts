import { etat } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import type { Etat, Personne } from './etat.ts';
import {
  type Lieu,
  calculTotaux,
  filtrerPersonneInstallation,
  isPersonneActive,
  placerPersonnes,
  sortPersonnes,
} from './groupes.ts';
import { getServiceNow, orderedService } from './periodesScolaires.ts';

const enfant = (values: object) =>
  ({
    personne_type_id: -1,
    installation_id: null,
    educatrice_puce: [],
    educatrice_installation: [],
    ...values,
  }) as unknown as Personne;
const record = (values: object) => values as Entity<'presence_histo'>;

describe('the installation of a person', () => {
  const puces = new Map([[1, { id: 1, installation_id: 100 } as Entity<'puce'>]]);
  const employe = { personne_type_id: 2, installation_id: 101 };
  test.each<[string, object, object | null, Lieu['instSrc'], boolean]>([
    ['her file', { installation_id: 100 }, null, 'dossier', true],
    ['her file names another one', { installation_id: 101, puce_id: 1 }, null, 'dossier', false],
    ['her badge', { installation_id: 101, puce_id: 1 }, null, 'puce', true],
    ['no badge', { installation_id: 100 }, null, 'puce', true],
    ["the day's record", { installation_id: 101 }, { installation_id: 100 }, 'dossier', true],
    ['the board that read her badge', { puce_id: 1 }, { installation_puce_id: 101 }, 'puce', false],
    ['an employee of another one', employe, null, 'dossier', false],
    ['an employee with a badge', { ...employe, puce_id: 1 }, null, 'dossier', true],
    [
      'an employee who works in both',
      { ...employe, educatrice_installation: [{ installation_id: 100 }] },
      null,
      'dossier',
      true,
    ],
  ])('%s', (_, values, presence, instSrc, expected) => {
    const lieu = { installationId: 100, instSrc, puces };
    expect(filtrerPersonneInstallation(enfant(values), presence && record(presence), lieu)).toBe(expected);
  });
});

test('a person is active from the first day to the end of the last one, while her file is open', () => {
  const now = new Date('2026-03-02T17:00');
  const active = (date_embauche: string | null, date_depart: string | null, statut = etat.actif as number) =>
    isPersonneActive(
      enfant({
        statut,
        date_embauche: date_embauche && new Date(date_embauche),
        date_depart: date_depart && new Date(date_depart),
      }),
      now,
    );
  expect(active(null, null)).toBe(true);
  expect(active('2026-03-02T00:00', '2026-03-02T00:00')).toBe(true);
  expect(active('2026-03-03T00:00', null)).toBe(false);
  expect(active(null, '2026-03-01T23:00')).toBe(false);
  expect([etat.inactif, etat.archive].map((statut) => active(null, null, statut))).toEqual([false, false]);
  expect(active(null, '2026-03-02T00:00', etat.archive)).toBe(true);
});

test('a child stands in the group where she is today', () => {
  const enfants = [
    { id: 'lea', mf_id: 'a' },
    { id: 'zoe', mf_id: 'a', place: 'b' },
    { id: 'max', mf_id: null },
    { id: 'registered for autumn', mf_id: null },
  ].map(enfant);
  const groupes = placerPersonnes({
    groupes: [
      { id: 'a', nom: 'Lapins' },
      { id: 'b', nom: 'Renards' },
    ],
    enfants,
    employes: [],
    placeOf: (enfant) => (enfant as { place?: string }).place ?? enfant.mf_id,
    isExpected: ({ id }) => id !== 'registered for autumn',
  });
  expect(
    groupes.map(({ id, personnes, hasSkipped }) => [id, personnes.map((p) => p.id), hasSkipped]),
  ).toEqual([
    ['a', ['lea'], true],
    ['b', ['zoe'], false],
    [null, ['max'], false],
    ['Emp', [], false],
  ]);
});

const states: Record<string, Partial<Etat>> = {
  present: { present: true, visible: true },
  awaited: { attente: true, visible: true },
  awaitedLater: { attente: true, visible: false },
  confirmed: { absent: true, isPresenceConfirmer: true },
  absent: { absent: true },
  left: {},
  unexpected: { attente: true, visible: true, sansHoraire: true },
};
const stateOf = ({ id }: Personne) => states[id!] as Etat;
const everyone = Object.keys(states).map((id, i) => enfant({ id, prenom: 'zyxwvut'[i], nom: 'Roy' }));

test('who left, and who is not expected, counts nowhere; who is confirmed is awaited', () => {
  expect(calculTotaux(everyone, stateOf)).toEqual({
    total: 4,
    totalPresent: 1,
    totalAttente: 2,
    totalAbsent: 1,
  });
});

test('names are in French order, after who is there', () => {
  const order = { etat: stateOf, nomPrenomFirst: 'prenom', absentALaFin: true } as const;
  const ids = (personnes: readonly Personne[]) => personnes.map(({ id }) => id);
  expect(ids(sortPersonnes(everyone, order))).toEqual([
    'confirmed',
    'present',
    'unexpected',
    'left',
    'awaitedLater',
    'awaited',
    'absent',
  ]);
  const names = ['Zoé', 'Émile', 'Eva', 'Anne-Marie', 'Annette'].map((prenom) =>
    enfant({ id: prenom, prenom }),
  );
  expect(ids(sortPersonnes(names, { ...order, absentALaFin: false }))).toEqual([
    'Anne-Marie',
    'Annette',
    'Émile',
    'Eva',
    'Zoé',
  ]);
});

test.each([
  ['06:00', 'Matin'],
  ['07:30', 'Matin'],
  ['10:00', 'Matin'],
  ['12:00', 'Midi'],
  ['23:00', 'Midi'],
])('at %s the period is %s', (time, expected) => {
  const periode = (description: string, from: string, to: string) => ({
    description,
    heure_debutDateTime: new Date(`2000-02-01T${from}`),
    heure_finDateTime: new Date(`2000-02-01T${to}`),
  });
  const services = orderedService([periode('Midi', '11:35', '12:50'), periode('Matin', '07:00', '08:10')]);
  expect(getServiceNow(services, new Date(`2026-03-02T${time}`))?.description).toBe(expected);
});
