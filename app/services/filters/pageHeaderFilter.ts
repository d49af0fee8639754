import { Component, booleanAttribute, input } from '@angular/core';
import { FilterChoices } from './filterChoices.ts';
import { FilterContent } from './filterContent.ts';
import { FilterFrame } from './filterFrame.ts';
import type { FilterItem } from './groups.ts';
import type { PersonFilter } from './personFilter.ts';

/**
 * The filter of a list of persons. A screen has it twice: `collapsed` in its toolbar, a button for narrow windows; and
 * beside the list, the side bar of wide ones.
 */
@Component({
  selector: 'app-page-header-filter',
  template: `
    <app-filter-frame [collapsed]="collapsed()" [active]="filter().isActive()">
      <app-filter-choices *filterContent="let close" [filter]="filter()" (chosen)="close()" />
    </app-filter-frame>
  `,
  styles: ':host { display: contents; }',
  imports: [FilterChoices, FilterContent, FilterFrame],
})
export class PageHeaderFilter<T extends FilterItem> {
  readonly filter = input.required<PersonFilter<T>>();
  readonly collapsed = input(false, { transform: booleanAttribute });
}
