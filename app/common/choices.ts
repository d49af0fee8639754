import { Injectable, inject } from '@angular/core';
import { Common } from './common.ts';

export interface Described {
  readonly description: string;
}

export interface Selectable extends Described {
  readonly id: string | number;
  readonly selected?: boolean;
}

export interface DateQuestion {
  readonly title?: string;
  readonly date?: Date | null;
  readonly min?: Date;
  readonly max?: Date;
  readonly time?: boolean;
  /** The weeks are numbered. */
  readonly weeks?: boolean;
  /** Offers a button that chooses today. */
  readonly today?: boolean;
}

/** Dialogs that let the user choose from a list, or read it. */
@Injectable({ providedIn: 'root' })
export class Choices {
  private readonly common = inject(Common);

  /** One of the items, or undefined. */
  async selectItem<T extends Described>(title: string, items: readonly T[]): Promise<T | undefined> {
    const { SelectItem } = await import('./modal/selectItem.ts');
    return this.common.showUibModal(SelectItem<T>, { title, items });
  }

  /** The items that were ticked at the end, or undefined. `gridName` stands over their texts. */
  async selectMultipleItems<T extends Selectable>(
    title: string,
    gridName: string,
    items: readonly T[],
  ): Promise<T[] | undefined> {
    const { SelectMultipleItems } = await import('./modal/selectMultipleItems.ts');
    return this.common.showUibModal(SelectMultipleItems<T>, { title, gridName, items });
  }

  /** Shows a field of every item. */
  async showList<T>(title: string, items: readonly T[], fieldName: keyof T): Promise<void> {
    const { ShowList } = await import('./modal/showList.ts');
    await this.common.showUibModal(ShowList, {
      title,
      texts: items.map((item) => String(item[fieldName] ?? '')),
    });
  }

  /** A person's own colour, null for none; undefined when the user changed nothing. */
  async selectColor(selected: string | null): Promise<string | null | undefined> {
    const { SelectColor } = await import('./modal/selectColor.ts');
    const answer = await this.common.showUibModal(SelectColor, { selected }, { popover: true });
    return answer?.color;
  }

  /** A day between two others, ten years from today without them; with `time` also an hour. */
  async selectDate(question: DateQuestion = {}): Promise<Date | undefined> {
    const { SelectDate } = await import('./modal/selectDate.ts');
    return this.common.showUibModal(SelectDate, question, { popover: true });
  }
}
