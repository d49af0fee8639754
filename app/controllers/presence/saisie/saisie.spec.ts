/*
 * Checks how taps and dialog answers become records, and when they must not. Each test runs one
 * real class, `Saisie`, `Gestes` or `Ramassage`, among stubs given by `provide`. Several stubs
 * change their state in the middle of a call, which shows whether the code reads it again after a
 * step that may have altered it.
 */
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Direct } from '../jour/direct.ts';
import type { Personne } from '../jour/etat.ts';
import { Jour } from '../jour/jour.ts';
import { Rechargement } from '../presence/rechargement.ts';
import { AbsenceSms } from './absenceSms.ts';
import { Deplacement } from './deplacement.ts';
import { Enregistrement } from './enregistrement.ts';
import { Gestes } from './gestes.ts';
import { Heures } from './heures.ts';
import { Pointages } from './pointages.ts';
import { Ramassage } from './ramassage.ts';
import { Saisie } from './saisie.ts';

/** The services that a tap meets, each as little as it needs. */
function provide(values: ReadonlyMap<unknown, object>, ...own: readonly Type<unknown>[]): void {
  // A service without a value becomes `{}`: injection succeeds, but calling a method on it throws,
  // so a test fails when the code reaches for something it did not foresee.
  const others = [
    AbsenceSms,
    Common,
    ConfirmDialog,
    Datacontext,
    Deplacement,
    Direct,
    Enregistrement,
    Gestes,
    Heures,
  ];
  // The real classes come last because the last provider of a token wins; `Gestes` and `Ramassage`
  // are also among the stubs.
  TestBed.configureTestingModule({
    providers: [
      ...[...others, Jour, Navigation, Pointages, Ramassage, Rechargement].map((provide) => ({
        provide,
        useValue: values.get(provide) ?? {},
      })),
      ...own,
    ],
  });
}
const lea = { id: 'léa' } as Personne;

// `checkDay` turns `present` from true to false, as a change of day would. Had `clickPersonne`
// read the state before that call, the card would announce `part`.
test('the first tap of a new day is an arrival, whatever yesterday has left on the card', async () => {
  let present = true;
  const notePresencePersonne = vi.fn();
  const annonce = vi.fn(() => () => undefined);
  // `Infinity` keeps the tap from counting as the second half of a double tap.
  const values = new Map<unknown, object>([
    [Deplacement, { multiSelect: () => false }],
    [Direct, { sinceLastPunch: () => Infinity }],
    [Gestes, { notePresencePersonne }],
    [
      Jour,
      {
        // With `canEditPresence` true and nobody present, `record` expects no question and so
        // announces the arrival on the card first.
        allowEdit: () => true,
        etat: () => ({ present, canEditPresence: true }),
        options: () => ({ simpleClickPresence: true, simpleClickDepart: true }),
      },
    ],
    [Ramassage, { isAsked: () => false }],
    [Rechargement, { checkDay: () => (present = false) }],
  ]);
  provide(values, Saisie);
  await TestBed.inject(Saisie).clickPersonne(lea, { ctrlKey: false, shiftKey: false }, annonce);
  expect(annonce).toHaveBeenCalledWith('arrive');
  expect(notePresencePersonne).toHaveBeenCalledOnce();
});

// The limit is 1000 ms: at 300 the answer is dropped as meant for the button that stood there
// before, at 5000 it is recorded.
test.each([
  ['has just come by a colleague’s tap', 300, 0],
  ['came a while ago', 5000, 1],
])(
  'a child who %s leaves by "Départ" of the open popup: %i ms, %i time',
  async (_, sinceLastPunch, times) => {
    const notePresenceHistoPersonne = vi.fn();
    // `D` is none of the named actions, so it reaches the last branch of `showPresenceModal`, the
    // only one that looks at the last punch.
    const values = new Map<unknown, object>([
      [Common, { showUibModal: async () => 'D' }],
      [Direct, { sinceLastPunch: () => sinceLastPunch }],
      [Gestes, { notePresenceHistoPersonne }],
    ]);
    provide(values, Saisie);
    await TestBed.inject(Saisie).showPresenceModal(lea);
    expect(notePresenceHistoPersonne).toHaveBeenCalledTimes(times);
  },
);

test('a departure that another device records while somebody chooses who fetches the child is not recorded twice', async () => {
  let present = true;
  const savePresence = vi.fn();
  // `selectPickup` makes the child absent while it is awaited, yet returns a function, which means
  // that the user did not cancel. Only a fresh look at the state can then stop the departure.
  const values = new Map<unknown, object>([
    [Jour, { allowEdit: () => true, etat: () => ({ present }) }],
    [Ramassage, { selectPickup: async () => ((present = false), () => []) }],
    [Pointages, { noterDepart: () => ({}) }],
    [Enregistrement, { savePresence }],
  ]);
  provide(values, Gestes);
  expect(await TestBed.inject(Gestes).notePresencePersonne(lea)).toBe(false);
  expect(savePresence).not.toHaveBeenCalled();
});

test.each([
  ['is here now leaves the other installation', true, [['departure from 101', 'arrival']]],
  ['was tapped by mistake stays there', false, []],
])('a child who is in another installation and %s', async (_, answer, saved) => {
  // The typed rest parameter lets the rows, the second argument, be read from `mock.calls` below.
  const savePresence = vi.fn(async (..._: unknown[]) => true);
  const presenceAilleurs = { installation_id: 101 };
  const values = new Map<unknown, object>([
    [ConfirmDialog, { agrees: async () => answer }],
    [Jour, { allowEdit: () => true, etat: () => ({ present: false, presenceAilleurs }) }],
    [
      Pointages,
      {
        // Strings stand for the rows, so the expectation shows that both go into one save, the
        // departure first.
        noterArriverDe: (_: Personne, sejour: typeof presenceAilleurs) => [
          `departure from ${sejour.installation_id}`,
          'arrival',
        ],
      },
    ],
    [Enregistrement, { savePresence }],
  ]);
  provide(values, Gestes);
  expect(await TestBed.inject(Gestes).notePresencePersonne(lea)).toBe(answer);
  expect(savePresence.mock.calls.map(([, rows]) => rows)).toEqual(saved);
});

test('the last ordinary period asks who fetches the child, though special days have one of their own', () => {
  // Period 3 is last in the list but has no hours, so `findLast` skips it and finds period 2, the
  // current one. Going by position alone, nobody would be asked.
  const periods = [
    { id: 1, heure_debut: 'PT7H' },
    { id: 2, heure_debut: 'PT15H' },
    { id: 3, heure_debut: null },
  ];
  const values = new Map<unknown, object>([
    [Jour, { currentService: () => periods[1], orderedService: () => periods }],
    [Datacontext, { bc_switch: { getFirstLocal: () => ({ show_pickup: true }) } }],
  ]);
  provide(values, Ramassage);
  expect(TestBed.inject(Ramassage).isAsked()).toBe(true);
});
