import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Datacontext } from '../datacontext.ts';
import { type FilterGroup, all, allAlpha } from './groups.ts';
import { PersonFilter } from './personFilter.ts';

const lapins = { id: 'g1', nom: 'Lapins' };
const renards = { id: 'g2', nom: 'Renards' };
const [anne, beatrice] = [
  { id: 1, nomcomplet: 'Anne', groupe: 'g1' },
  { id: 2, nomcomplet: 'Béatrice', groupe: 'g2' },
];

function open(presence_groupe_id: string | null) {
  const option = { presence_groupe_id };
  const save = vi.fn(async () => true);
  const user_option = { getLocal: () => option };
  TestBed.configureTestingModule({ providers: [{ provide: Datacontext, useValue: { user_option, save } }] });
  const groups = signal<readonly FilterGroup[]>([]);
  const items = signal([anne!, beatrice!]);
  const isPartOfGroup = ({ groupe }: { groupe: string }, id: string) => groupe === id;
  const filtre = TestBed.runInInjectionContext(() => new PersonFilter({ groups, items, isPartOfGroup }));
  const names = () => {
    TestBed.tick();
    return filtre.filtered().map(({ nomcomplet }) => nomcomplet);
  };
  names();
  groups.set([allAlpha, lapins, renards, all]);
  return { filtre, items, names, option, save };
}

test('a list begins with the group chosen last, here or on another screen, and keeps the next choice', () => {
  const { filtre, names, option, save } = open('g2');
  expect(names()).toEqual(['Béatrice']);
  expect(save).not.toHaveBeenCalled();
  filtre.filterGroup(lapins);
  expect(names()).toEqual(['Anne']);
  expect([option.presence_groupe_id, save.mock.calls.length]).toEqual(['g1', 1]);
});

test('a group that is not offered here gives way to everybody, by letter', () => {
  const { filtre, names, option } = open('parti');
  expect(names()).toEqual(['Anne', 'Béatrice']);
  expect(option.presence_groupe_id).toBe('AllAlpha');
  expect(filtre.isActive()).toBe(false);
  filtre.filterAlpha('B');
  expect(filtre.isActive()).toBe(true);
});

test('new rows show the whole group again; the same rows change nothing', () => {
  const { filtre, items, names } = open('All');
  filtre.filterAlpha('B');
  items.set([...items()]);
  expect(names()).toEqual(['Béatrice']);
  items.set([{ ...anne! }, { ...beatrice! }]);
  expect([names(), filtre.currentGroupe()]).toEqual([['Anne', 'Béatrice'], allAlpha]);
  filtre.filterWord('Anne');
  expect(names()).toEqual(['Anne']);
  items.set([{ ...anne! }, { ...beatrice! }]);
  expect([names(), filtre.searchText()]).toEqual([['Anne', 'Béatrice'], '']);
  filtre.filterWord('Anne');
  filtre.filterGroup(all);
  expect([names(), filtre.searchText()]).toEqual([['Anne', 'Béatrice'], '']);
});
