import { type Signal, type WritableSignal, computed } from '@angular/core';
import { type GridOptions, valueAt } from './column.ts';

/** Which rows are chosen. Rows are told apart by their key, so that a list loaded anew keeps its choice. */
export class GridSelection<T> {
  private readonly chosen: WritableSignal<readonly T[]>;
  private readonly markable: Signal<readonly T[]>;
  private readonly options: Signal<GridOptions<T>>;
  private readonly keys = computed(() => new Set(this.chosen().map(this.keyOf)));
  private readonly count = computed(() => this.markable().filter((row) => this.has(row)).length);
  readonly isAll = computed(() => this.count() > 0 && this.count() === this.markable().length);
  readonly isSome = computed(() => this.count() > 0 && !this.isAll());

  constructor(
    chosen: WritableSignal<readonly T[]>,
    markable: Signal<readonly T[]>,
    options: Signal<GridOptions<T>>,
  ) {
    this.chosen = chosen;
    this.markable = markable;
    this.options = options;
  }

  private readonly keyOf = (row: T): unknown => valueAt(row, this.options().key ?? 'id') ?? row;

  has(row: T): boolean {
    return this.keys().has(this.keyOf(row));
  }

  toggle(row: T): void {
    const others = this.chosen().filter((other) => this.keyOf(other) !== this.keyOf(row));
    this.chosen.set(this.has(row) ? others : [...others, row]);
  }

  /** Chooses or frees what the box in the head stands for, and leaves the others as they are. */
  toggleAll(): void {
    const concerned = new Set(this.markable().map(this.keyOf));
    const others = this.chosen().filter((row) => !concerned.has(this.keyOf(row)));
    this.chosen.set(this.isAll() ? others : [...others, ...this.markable()]);
  }
}
