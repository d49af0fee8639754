import { type Signal, computed, effect, inject, linkedSignal, untracked } from '@angular/core';
import { Common } from '../../common/common.ts';
import { events } from '../../common/events.ts';
import { Datacontext } from '../datacontext.ts';
import {
  type FilterChoice,
  type FilterGroup,
  type FilterItem,
  type FilterTests,
  all,
  allAlpha,
  everyLetter,
  narrow,
} from './groups.ts';

interface PersonFilterOptions<T> extends FilterTests<T> {
  /** As `PageHeaderFilterHelper.loadGroups` gives them; none yet while they load. */
  readonly groups: () => readonly FilterGroup[];
  readonly items: () => readonly T[];
}

const sameRows = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((row, i) => row === b[i]);

/**
 * A screen's list narrowed by group, letter or name: `filtre = new PersonFilter({ groups, items, isPartOfGroup })`, whose
 * `filtered()` the screen shows. `<app-page-header-filter [filter]="filtre" />` lets the user choose. The group is that of
 * the attendance screen, and the other way round.
 */
export class PersonFilter<T extends FilterItem> {
  private readonly datacontext = inject(Datacontext);
  private readonly options: PersonFilterOptions<T>;

  readonly groups: Signal<readonly FilterGroup[]>;
  readonly items: Signal<readonly T[]>;
  readonly currentGroupe = computed(() => this.choice().groupe);
  readonly currentFilterAlpha = computed(() => this.choice().letter);
  readonly filtered = computed(() => narrow(this.items(), this.groups(), this.choice(), this.options));
  /** What the list would be without a word. */
  readonly unsearched = computed(() =>
    narrow(this.items(), this.groups(), { ...this.choice(), word: '' }, this.options),
  );
  /** The text in the search box. Typing alone filters nothing: a name is chosen, and leaves the box when it goes. */
  readonly searchText = linkedSignal(computed(() => this.choice().word));
  /** Every letter is everybody, as "Tous" is. */
  readonly isActive = computed(() => {
    const { groupe, letter } = this.choice();
    const isEverybody = groupe.id === all.id || (groupe.id === allAlpha.id && letter === everyLetter);
    return !isEverybody || !!this.searchText();
  });

  /** New rows or groups begin again with the user's group, all of it. */
  private readonly choice = linkedSignal<FilterChoice>(() => {
    this.items();
    return { groupe: this.startGroup(this.groups()), letter: everyLetter, word: '' };
  });

  constructor(options: PersonFilterOptions<T>) {
    this.options = options;
    this.groups = computed(options.groups);
    this.items = computed(options.items, { equal: sameRows });
    inject(Common).on(events.resetFilter, () => this.searchText.set(''));
    effect(() => {
      const { id } = this.currentGroupe();
      if (this.groups().length) untracked(() => this.remember(id));
    });
  }

  /** What stands in the place of an empty list: what is said of all rows is true only when there are none. */
  readonly orNone = (text: string) => (): string =>
    this.items().length ? 'Rien ne correspond à ces filtres.' : text;

  filterGroup(groupe: FilterGroup, letter = everyLetter): void {
    this.choice.set({ groupe, letter, word: '' });
    this.searchText.set('');
  }

  filterAlpha(letter: string): void {
    this.filterGroup(allAlpha, letter);
  }

  /** An empty word gives the whole group again. */
  filterWord(word: string): void {
    this.choice.update(({ groupe }) => ({ groupe, letter: everyLetter, word }));
    this.searchText.set(word);
  }

  private startGroup(groups: readonly FilterGroup[]): FilterGroup {
    const saved = untracked(() => this.datacontext.user_option.getLocal()?.presence_groupe_id);
    return groups.findLast(({ id }) => id === saved) ?? groups[0] ?? allAlpha;
  }

  /** Alone: what the user has not saved on the screen stays as it is. */
  private remember(id: string): void {
    const option = this.datacontext.user_option.getLocal();
    if (!option || option.presence_groupe_id === id) return;
    option.presence_groupe_id = id;
    this.datacontext.save({ only: [option], inBackground: true }).catch(console.error);
  }
}
