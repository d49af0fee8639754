import { type WritableSignal, inject, signal } from '@angular/core';
import { Common } from '../../common/common.ts';
import type { FiscalYear } from '../../common/dates.ts';
import { events } from '../../common/events.ts';
import {
  type LoadedChildren,
  PageHeaderFilterHelperNew,
  type primaryFilters,
} from './pageHeaderFilterHelperNew.ts';
import { PersonFilter } from './personFilter.ts';

type Child = LoadedChildren['persons'][number];

/**
 * The children of the installation, which come from the server by fiscal year and by where their care stands:
 * `filtre = new ChildrenFilter()`, whose `load()` the screen calls when it loads and whose `filtered()` it shows.
 */
export class ChildrenFilter extends PersonFilter<Child> {
  private readonly common = inject(Common);
  readonly helper = inject(PageHeaderFilterHelperNew);
  private readonly loaded;
  private loads = 0;

  constructor() {
    const loaded = signal<LoadedChildren>({ groups: [], persons: [] });
    super({
      groups: () => loaded().groups,
      items: () => loaded().persons,
      isPartOfGroup: ({ groups }, groupe) => groups.includes(groupe),
      isPartOfAll: () => true,
    });
    this.loaded = loaded;
  }

  async load(): Promise<void> {
    const load = ++this.loads;
    const children = await this.helper.loadData();
    // The answer to an earlier choice may come last.
    if (load === this.loads) this.loaded.set(children);
  }

  selectYear(year: FiscalYear): Promise<void> {
    return this.choose(this.helper.archiveYear, year);
  }

  selectPrimaryFilter(filter: (typeof primaryFilters)[number]): Promise<void> {
    return this.choose(this.helper.currentPrimaryFilter, filter);
  }

  /** A choice whose children don't come is taken back: the list still shows those of the last one. */
  private async choose<V>(choice: WritableSignal<V>, value: V): Promise<void> {
    const before = choice();
    choice.set(value);
    this.common.broadcast(events.refreshStart);
    try {
      await this.load();
    } catch (error) {
      if (choice() === value) choice.set(before);
      throw error;
    } finally {
      this.common.broadcast(events.refreshEnd);
    }
  }
}
