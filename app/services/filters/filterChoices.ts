import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { MatAutocomplete, MatOption } from '@angular/material/autocomplete';
import { MatButton, MatIconButton } from '@angular/material/button';
import { Avatar } from '#kit/avatar/avatar';
import { SearchBox } from '#kit/fields/searchBox';
import { Icon } from '#kit/icons/icon';
import { mark, matches } from '#kit/text/fold';
import { initiales } from '../../common/names.ts';
import { faceOf } from '../grids.ts';
import { type FilterItem, all, allAlpha, byName, letters } from './groups.ts';
import type { PersonFilter } from './personFilter.ts';

const pageSize = 13;

/** Search by name, groups or letters. `chosen`: what a dialog closes for. */
@Component({
  selector: 'app-filter-choices',
  templateUrl: './filterChoices.html',
  styleUrl: './filterChoices.scss',
  imports: [Avatar, Icon, MatAutocomplete, MatButton, MatIconButton, MatOption, SearchBox],
})
export class FilterChoices<T extends FilterItem> {
  readonly filter = input.required<PersonFilter<T>>();
  /** Whose names the search suggests: without them, all rows of the screen. */
  readonly suggested = input<readonly T[]>();
  readonly chosen = output();

  protected readonly letters = letters;
  protected readonly initiales = initiales;
  protected readonly isByLetter = computed(() => this.filter().currentGroupe().id === allAlpha.id);
  protected readonly suggestions = computed(() => {
    const text = this.filter().searchText();
    if (text.trim().length < 2) return [];
    const found = (this.suggested() ?? this.filter().items()).filter(
      ({ nomcomplet }) => nomcomplet && matches(nomcomplet, text),
    );
    // Histories have a row for each event: a name that is chosen gives them all.
    return [...Map.groupBy(found, ({ nomcomplet }) => nomcomplet!)].slice(0, 8).map(([nom, [item]]) => ({
      id: item!.id,
      nom,
      pieces: mark(nom, text),
      face: faceOf(item!, true),
    }));
  });

  private readonly groups = computed(() =>
    this.filter()
      .groups()
      .filter(({ id }) => id !== allAlpha.id)
      .sort(byName),
  );
  protected readonly pages = computed(() => Math.ceil(this.groups().length / pageSize));
  protected readonly page = linkedSignal(() => {
    const { id } = this.filter().currentGroupe();
    // "Tous" comes near the end, and whoever sees everybody looks for a group next.
    const at = id === all.id ? 0 : this.groups().findIndex((groupe) => groupe.id === id);
    return Math.max(0, Math.floor(at / pageSize));
  });
  protected readonly shown = computed(() =>
    this.groups().slice(this.page() * pageSize, (this.page() + 1) * pageSize),
  );

  /** Typing only suggests names; an emptied box gives the whole group again. */
  protected type(text: string): void {
    if (text) this.filter().searchText.set(text);
    else this.filter().filterWord('');
  }

  protected search(nom: string): void {
    this.filter().filterWord(nom);
    this.chosen.emit();
  }

  /** To the letters, or back to the groups. One button for both keeps the cursor of those who work by keyboard. */
  protected switch(): void {
    if (this.isByLetter()) this.filter().filterGroup(all);
    else this.filter().filterAlpha('A');
  }
}
