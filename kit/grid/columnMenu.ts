import { A11yModule } from '@angular/cdk/a11y';
import { Component, computed, input, linkedSignal, output, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { readNumber } from '../fields/read.ts';
import { Icon } from '../icons/icon.ts';
import { textOf } from './column.ts';
import { type Filter, type Operator, operators } from './filter.ts';
import type { GridHead, GridTable } from './table.ts';

/** What opens under the heading of a column: its filter, and its place in the grid. */
@Component({
  selector: 'app-column-menu',
  imports: [A11yModule, Icon, MatButton],
  templateUrl: './columnMenu.html',
  styleUrl: './columnMenu.scss',
})
export class ColumnMenu<T> {
  readonly grid = input.required<GridTable<T>>();
  readonly head = input.required<GridHead<T>>();
  readonly closed = output();

  protected readonly column = computed(() => this.head().columnDef.meta!.column);
  protected readonly kind = computed(() => this.head().columnDef.meta!.kind);
  protected readonly operators = computed(() => operators[this.kind()]);
  protected readonly filter = linkedSignal(() => this.head().getFilterValue() as Filter | undefined);
  protected readonly operator = linkedSignal<Operator>(
    () => this.filter()?.operator ?? this.operators()[0][0],
  );
  protected readonly value = linkedSignal(() => inputText(this.filter()?.value));
  protected readonly error = signal('');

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

  protected tick(text: string): void {
    this.ticked.update((ticked) => {
      const next = new Set(ticked);
      if (!next.delete(text)) next.add(text);
      return next;
    });
  }

  protected apply(): void {
    const texts = this.texts();
    if (texts) {
      const all = texts.every((text) => this.ticked().has(text));
      return this.set(all ? undefined : { operator: 'in', value: [...this.ticked()] });
    }
    const value = this.kind() === 'number' ? readNumber(this.value()) : this.value();
    if (value === undefined) return this.error.set('Écrivez un nombre, comme 9,35.');
    this.set(value === null || value === '' ? undefined : { operator: this.operator(), value });
  }

  protected set(filter: Filter | undefined): void {
    this.head().setFilterValue(filter);
    this.closed.emit();
  }

  protected group(): void {
    this.grid().grouping.update((fields) => (fields.includes(this.head().id) ? [] : [this.head().id]));
    this.closed.emit();
  }

  protected fix(): void {
    const { id } = this.head();
    this.grid().fixed.update((fields) =>
      fields.includes(id) ? fields.filter((field) => field !== id) : [...fields, id],
    );
    this.closed.emit();
  }
}

const inputText = (value: unknown): string =>
  typeof value === 'number' ? String(value).replace('.', ',') : String(value ?? '');
