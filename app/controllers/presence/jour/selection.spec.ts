import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Datacontext } from '../../../services/datacontext.ts';
import type { Groupe } from './groupes.ts';
import { Jour } from './jour.ts';
import { optionsOf } from './options.ts';
import { Selection } from './selection.ts';

const enfant = (nom: string) => ({ nom, prenom: 'Léa', nomcomplet: `${nom} Léa`, personne_type_id: -1 });
const groupe = (id: string, ...noms: string[]) =>
  ({
    id,
    nom: id,
    personne_type_id: -1,
    personnes: noms.map(enfant),
    hasSkipped: false,
  }) as unknown as Groupe;

function open({ groupes, stored, isSchool = false }: Case) {
  const option = stored === undefined ? null : { presence_groupe_id: stored };
  const save = vi.fn(async () => true);
  TestBed.resetTestingModule().configureTestingModule({
    providers: [
      Selection,
      { provide: Datacontext, useValue: { user_option: { getLocal: () => option }, save } },
      {
        provide: Jour,
        useValue: {
          groupes: signal(groupes),
          isSchool: signal(isSchool),
          filteredPersonneType: signal(-1),
          options: signal(optionsOf(null)),
          trier: signal((personnes: unknown) => personnes),
          // Nobody awaits Cyr today.
          etat: ({ nom }: { nom: string }) => ({ attente: true, visible: true, sansHoraire: nom === 'Cyr' }),
        },
      },
    ],
  });
  const selection = TestBed.inject(Selection);
  selection.initialize();
  return { selection, option, save };
}

interface Case {
  readonly groupes: readonly Groupe[];
  /** null: the user's options name none; undefined: there are no options. */
  readonly stored?: string | null;
  readonly isSchool?: boolean;
}
const both = [groupe('Lapins', 'Roy'), groupe('Renards', 'Cyr')];

test.each<[string, Case, string | null, string | null | undefined]>([
  ['the one chosen last', { groupes: both, stored: 'Renards' }, 'Renards', 'Renards'],
  ['the first, which is then kept', { groupes: both, stored: null }, 'Lapins', 'Lapins'],
  ['the first, when the one chosen last is gone', { groupes: both, stored: 'Loups' }, 'Lapins', 'Lapins'],
  ['none, when nobody is in the first', { groupes: [groupe('Aigles'), ...both], stored: null }, null, null],
  ['the first, for a user without options', { groupes: both }, 'Lapins', undefined],
  ["a school's search", { groupes: both, stored: null, isSchool: true }, 'AllAlpha', 'AllAlpha'],
])('the screen opens with %s', (_, given, chosen, kept) => {
  const { selection, option, save } = open(given);
  expect(selection.currentGroupe()).toBe(chosen);
  expect(option?.presence_groupe_id).toBe(kept);
  expect(save).toHaveBeenCalledTimes(kept === (given.stored ?? null) || !option ? 0 : 1);
});

test('letters and searches know no accents', () => {
  const { selection } = open({ groupes: [groupe('Lapins', 'Émond', 'Roy')], stored: null, isSchool: true });
  const noms = () => selection.groupes().flatMap(({ personnes }) => personnes.map(({ nom }) => nom));
  selection.currentFilterAlpha.set('E');
  expect(noms()).toEqual(['Émond']);
  selection.searchText.set('lea emond');
  expect(noms()).toEqual(['Émond']);
  selection.searchText.set('');
  selection.currentFilterAlpha.set('ALL');
  expect(noms()).toEqual(['Émond', 'Roy']);
});

test('whom nobody awaits today is in no list of a user who wants it so, but her name and its letter find her', () => {
  const { selection } = open({ groupes: both, stored: 'AllAlpha' });
  const noms = () => selection.groupes().flatMap(({ personnes }) => personnes.map(({ nom }) => nom));
  expect(noms()).toEqual(['Roy', 'Cyr']);
  TestBed.inject(Jour).options.update((options) => ({ ...options, showOnlyPersonneContract: true }));
  expect(noms()).toEqual(['Roy']);
  selection.currentFilterAlpha.set('C');
  expect(noms()).toEqual(['Cyr']);
  selection.currentFilterAlpha.set('R');
  selection.searchText.set('cyr');
  expect(noms()).toEqual(['Cyr']);
});
