import { Component, booleanAttribute, inject, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../common/common.ts';
import { AdvancedSearch } from './advancedSearch.ts';
import type { ChildrenFilter } from './childrenFilter.ts';
import { FilterChoices } from './filterChoices.ts';
import { FilterContent } from './filterContent.ts';
import { FilterFrame } from './filterFrame.ts';
import { type FoundChild, primaryFilters } from './pageHeaderFilterHelperNew.ts';

/** The filter of the list of children, with its years and the search on the server. A screen has it twice, as `PageHeaderFilter`. */
@Component({
  selector: 'app-page-header-filter-new',
  templateUrl: './pageHeaderFilterNew.html',
  styleUrl: './pageHeaderFilterNew.scss',
  imports: [FilterChoices, FilterContent, FilterFrame, Icon, MatButton, MatMenu, MatMenuItem, MatMenuTrigger],
})
export class PageHeaderFilterNew {
  private readonly common = inject(Common);
  readonly filter = input.required<ChildrenFilter>();
  readonly collapsed = input(false, { transform: booleanAttribute });
  /** The child chosen in the advanced search. */
  readonly selectChild = output<FoundChild>();
  protected readonly primaryFilters = primaryFilters;

  /** `close` ends the dialog of a narrow window, which would lie over the child's file. */
  protected async search(close: () => void): Promise<void> {
    const child = await this.common.showUibModal(AdvancedSearch, { text: this.filter().searchText() });
    if (!child) return;
    close();
    this.selectChild.emit(child);
  }
}
