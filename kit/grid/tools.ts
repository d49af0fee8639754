import { Component, booleanAttribute, computed, effect, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Icon } from '../icons/icon.ts';
import { More } from '../layout/more.ts';
import type { Grid } from './grid.ts';

/**
 * `<app-tools [grid]="liste"> … </app-tools>`: the one row of tools above a list, in one order wherever they are written:
 * the filled button, the search, what filters, then the other buttons with the exports, which fold into "Plus" where there
 * is no room. The search and the exports are those of the grid's options. A button that filters or searches says
 * so: `ngProjectAs="app-choice"`, `ngProjectAs="app-search-box"`.
 */
@Component({
  selector: 'app-tools',
  imports: [Icon, MatButton, More],
  templateUrl: './tools.html',
  styleUrl: './tools.scss',
  host: { class: 'tools' },
})
export class Tools<T> {
  readonly grid = input<Grid<T>>();
  /** The grid draws them itself, where its screen has no other tools. */
  readonly inside = input(false, { transform: booleanAttribute });
  protected readonly offered = computed(() => new Set(this.grid()?.options().toolbar));

  constructor() {
    effect(() => {
      if (!this.inside()) this.grid()?.hasToolsOutside.set(true);
    });
  }
}
