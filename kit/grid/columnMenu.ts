import { A11yModule } from '@angular/cdk/a11y';
import { Component, computed, input, linkedSignal, output, viewChild } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { ChoiceField } from '../fields/choice.ts';
import { Field } from '../fields/field.ts';
import { Icon } from '../icons/icon.ts';
import { toggled } from '../values/toggled.ts';
import { choicesOf, textOf } from './column.ts';
import { type Filter, type Operator, operators } from './filter.ts';
import type { GridHead, GridTable } from './table.ts';

/** What opens under the heading of a column: its filter, and its place and width in the grid. */
@Component({
  selector: 'app-column-menu',
  imports: [A11yModule, ChoiceField, Field, Icon, MatButton, MatIconButton],
  templateUrl: './columnMenu.html',
  styleUrl: './columnMenu.scss',
})
export class ColumnMenu<T> {
  readonly grid = input.required<GridTable<T>>();
  readonly head = input.required<GridHead<T>>();
  readonly reorderable = input(false);
  readonly closed = output();

  protected readonly column = computed(() => this.head().columnDef.meta!.column);
  protected readonly kind = computed(() => this.head().columnDef.meta!.kind);
  private readonly entry = viewChild(Field);
  private readonly filter = linkedSignal(() => this.head().getFilterValue() as Filter | undefined);
  protected readonly operators = computed(() =>
    operators[this.kind()].map(([value, text]) => ({ value, text })),
  );
  protected readonly operator = linkedSignal<Operator | null>(
    () => this.filter()?.operator ?? this.operators()[0].value,
  );
  protected readonly value = linkedSignal<unknown>(() => this.filter()?.value ?? null);
  protected readonly choicesOf = choicesOf;

  /** The texts to tick in a column whose filter is a list. */
  protected readonly texts = computed(() => {
    if (this.column().filterable !== 'multiple') return undefined;
    const values = new Set(
      this.grid()
        .lines()
        .map((line) => this.head().accessorFn!(line, 0)),
    );
    return [...new Set([...values].map((value) => textOf(this.column(), value)))].sort(
      new Intl.Collator('fr').compare,
    );
  });
  protected readonly ticked = linkedSignal<ReadonlySet<string>>(
    () => new Set((this.filter()?.value as readonly string[] | undefined) ?? this.texts()),
  );

  protected readonly isAll = computed(() => this.texts()?.every((text) => this.ticked().has(text)) ?? false);

  protected tickAll(): void {
    this.ticked.set(new Set(this.isAll() ? [] : this.texts()));
  }

  protected tick(text: string): void {
    this.ticked.update((ticked) => toggled(ticked, text));
  }

  protected apply(): void {
    if (this.texts()) {
      // Nobody looks for an empty list.
      const isOpen = this.isAll() || !this.ticked().size;
      this.set(isOpen ? undefined : { operator: 'in', value: [...this.ticked()] });
    } else if (!this.entry()?.isUnread()) {
      const value = this.value();
      this.set(value === null ? undefined : { operator: this.operator()!, value });
    }
  }

  protected set(filter: Filter | undefined): void {
    this.head().setFilterValue(filter);
    this.closed.emit();
  }

  protected group(): void {
    this.grid().grouping.set(this.head().getIsGrouped() ? [] : [this.head().id]);
    this.closed.emit();
  }

  protected fix(): void {
    const { id } = this.head();
    this.grid().fixed.update((fields) =>
      fields.includes(id) ? fields.filter((field) => field !== id) : [...fields, id],
    );
    this.closed.emit();
  }

  protected widen(by: number): void {
    const { id } = this.head();
    const width = Math.max(this.head().getSize() + by, 48);
    this.grid().holdBefore(id);
    this.grid().columnSizing.update((widths) => ({ ...widths, [id]: width }));
  }
}
