import { Component, booleanAttribute, computed, contentChild, inject, input } from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { MatButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { Common } from '../../common/common.ts';
import { FilterOptions } from './filterOptions.ts';
import { FilterContent } from './filterContent.ts';

/**
 * A filter's two places: the side bar of a wide window, and in a toolbar (`collapsed`) the button of a narrow one, which
 * opens the same choices as a dialog. They stand in `<ng-template filterContent let-close>`.
 */
@Component({
  selector: 'app-filter-frame',
  templateUrl: './filterFrame.html',
  styleUrl: './filterFrame.scss',
  imports: [Icon, MatButton, NgTemplateOutlet],
})
export class FilterFrame {
  private readonly common = inject(Common);
  readonly collapsed = input(false, { transform: booleanAttribute });
  /** Something is left out: the button says so. */
  readonly active = input(false);
  protected readonly content = contentChild.required(FilterContent);
  private readonly isWide = media('(min-width: 1100px)');
  protected readonly place = computed(() => {
    if (this.collapsed()) return this.isWide() ? undefined : 'button';
    return this.isWide() ? 'sidebar' : undefined;
  });
  protected readonly stay = () => undefined;

  protected open(): void {
    void this.common.showUibModal(FilterOptions, { content: this.content().template });
  }
}
