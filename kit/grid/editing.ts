import { type Signal, computed, signal } from '@angular/core';
import { type GridColumn, type GridOptions, valueAt, valueOf } from './column.ts';
import { refreshRow } from './rowState.ts';

export interface GridEdit<T> {
  readonly row: T;
  readonly field: string;
  readonly value: unknown;
}

/** What is being changed in the cells of a grid. */
export class GridEditing<T> {
  /** The open cell and what it will hold. */
  readonly open = signal<GridEdit<T> | null>(null);
  /** In a batch: what is changed but not yet saved. */
  readonly pending = signal<readonly GridEdit<T>[]>([]);
  readonly problem = computed(() => {
    const open = this.open();
    return open ? (this.column(open.field).check?.(open.value, open.row) ?? null) : null;
  });

  constructor(
    private readonly options: Signal<GridOptions<T>>,
    private readonly edited: (edit: GridEdit<T>) => void,
  ) {}

  private column(field: string): GridColumn<T> {
    return this.options().columns.find((column) => column.field === field)!;
  }

  canEdit({ editable }: GridColumn<T>, row: T): boolean {
    return typeof editable === 'function' ? editable(row) : (editable ?? false);
  }

  isOpen(row: T, field: string): boolean {
    const open = this.open();
    return open?.row === row && open.field === field;
  }

  isPending(row: T, field: string): boolean {
    return this.pending().some((edit) => edit.row === row && edit.field === field);
  }

  valueOf(column: GridColumn<T>, row: T): unknown {
    const edit = this.pending().find((edit) => edit.row === row && edit.field === column.field);
    return edit ? edit.value : valueOf(column, row);
  }

  start(column: GridColumn<T>, row: T): void {
    this.open.set({ row, field: column.field, value: this.valueOf(column, row) ?? null });
  }

  change(value: unknown): void {
    this.open.update((open) => open && { ...open, value });
  }

  /** Takes the open cell's value; false when it is not allowed there. */
  finish(): boolean {
    const edit = this.open();
    if (!edit) return true;
    if (this.problem()) return false;
    this.open.set(null);
    if (edit.value === (this.valueOf(this.column(edit.field), edit.row) ?? null)) return true;
    if (this.options().batch) {
      const others = this.pending().filter((other) => other.row !== edit.row || other.field !== edit.field);
      this.pending.set([...others, edit]);
    } else {
      this.write(edit);
      this.edited(edit);
    }
    return true;
  }

  cancel(): void {
    this.open.set(null);
  }

  /** Gives up the whole batch, with what stands in the open cell. */
  discard(): void {
    this.cancel();
    this.pending.set([]);
  }

  /** Writes the whole batch onto its rows. */
  writeAll(): readonly GridEdit<T>[] {
    const edits = this.pending();
    for (const edit of edits) this.write(edit);
    this.pending.set([]);
    return edits;
  }

  private write({ row, field, value }: GridEdit<T>): void {
    const column = this.column(field);
    const dot = field.lastIndexOf('.');
    const record = (dot < 0 ? row : valueAt(row, field.slice(0, dot))) as Record<string, unknown>;
    if (column.set) column.set(row, value);
    else record[field.slice(dot + 1)] = value;
    refreshRow(row as object);
  }
}
