import { CdkConnectedOverlay } from '@angular/cdk/overlay';
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  contentChild,
  contentChildren,
  input,
  model,
  output,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { injectVirtualizer } from '@tanstack/angular-virtual';
import { Avatar } from '../avatar/avatar.ts';
import { Icon } from '../icons/icon.ts';
import { type GridColumn, type GridOptions, textOf, valueAt, valueOf } from './column.ts';
import { ColumnMenu } from './columnMenu.ts';
import { rowClasses } from './rowState.ts';
import { type GridHead, type GridRow, injectGridTable } from './table.ts';
import { GridCell, GridDetail, GridHeader, GridToolbar } from './templates.ts';

/** The cell that someone clicked, or opened with Enter. */
export interface GridPick<T> {
  readonly row: T;
  readonly field: string;
}

interface Item<T> {
  readonly key: string;
  readonly row: GridRow<T>;
  readonly detail?: true;
}

const ownControl = 'button, a, input, select, textarea, label, [role=button], [role=checkbox]';

/**
 * A list of records: `<app-grid [rows]="enfants()" [options]="grille" (picked)="open($event.row)" />`.
 * Its looks come from templates inside it: `gridCell`, `gridHeader`, `gridDetail`, `gridToolbar`.
 */
@Component({
  selector: 'app-grid',
  imports: [Avatar, CdkConnectedOverlay, ColumnMenu, Icon, NgTemplateOutlet],
  templateUrl: './grid.html',
  styleUrl: './grid.scss',
  host: { '[style.height]': 'options().height', '(keydown)': 'keydown($event)' },
})
export class Grid<T> {
  readonly rows = input.required<readonly T[]>();
  readonly options = input.required<GridOptions<T>>();
  /** Shows that rows are on their way, as long as there are none. */
  readonly loading = input(false);
  /** What the list holds, for those who don't see it. */
  readonly label = input('Liste');
  readonly selection = model<readonly T[]>([]);
  readonly picked = output<GridPick<T>>();

  private readonly cells = contentChildren(GridCell);
  private readonly headers = contentChildren(GridHeader);
  protected readonly detail = contentChild(GridDetail);
  protected readonly toolbar = contentChild(GridToolbar);
  protected readonly cellTemplates = computed(
    () => new Map(this.cells().map((cell) => [cell.gridCell(), cell.template])),
  );
  protected readonly headerTemplates = computed(
    () => new Map(this.headers().map((header) => [header.gridHeader(), header.template])),
  );

  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  private readonly drawn = viewChildren<ElementRef<HTMLElement>>('line');
  private readonly space = signal(0);

  protected readonly multiple = computed(() => this.options().selectable === 'multiple');
  /** Width of the first column, which holds the boxes and the buttons of the details. */
  protected readonly lead = computed(() => (this.multiple() ? 44 : 0) + (this.detail() ? 40 : 0));
  protected readonly grid = injectGridTable(
    this.rows,
    this.options,
    computed(() => this.space() - this.lead()),
  );
  protected readonly width = computed(
    () => this.lead() + this.grid.heads().reduce((sum, head) => sum + head.getSize(), 0),
  );

  private readonly open = signal<ReadonlySet<string>>(new Set());
  protected readonly items = computed(() =>
    this.grid.table.getRowModel().rows.flatMap((row): Item<T>[] => {
      const item = { key: row.id, row };
      const opened = this.detail() && !row.getIsGrouped() && this.open().has(row.id);
      return opened ? [item, { key: `${row.id}+`, row, detail: true }] : [item];
    }),
  );
  protected readonly found = computed(() =>
    this.grid.table.getFilteredRowModel().rows.map((row) => row.original.row),
  );

  private readonly virtual = injectVirtualizer<HTMLElement, HTMLElement>(() => ({
    count: this.items().length,
    scrollElement: this.scroller(),
    estimateSize: () => 40,
    overscan: 8,
    getItemKey: (index) => this.items()[index]?.key ?? index,
    useApplicationRefTick: false,
  }));
  protected readonly shown = computed(() =>
    this.virtual
      .getVirtualItems()
      .filter(({ index }) => index < this.items().length)
      .map(({ index, start, end }) => ({ ...this.items()[index], index, start, end })),
  );
  protected readonly before = computed(() => this.shown()[0]?.start ?? 0);
  protected readonly after = computed(() => this.virtual.getTotalSize() - (this.shown().at(-1)?.end ?? 0));

  private readonly idOf = (row: T): unknown => valueAt(row, this.options().key ?? 'id') ?? row;
  private readonly selected = computed(() => new Set(this.selection().map(this.idOf)));
  protected readonly selectedCount = computed(
    () => this.found().filter((row) => this.isSelected(row)).length,
  );

  protected readonly menu = signal<{ readonly head: GridHead<T>; readonly origin: HTMLElement } | null>(null);
  /** The cell that the keyboard is on; the heading is row -1. */
  private readonly at = signal({ row: -1, column: 0 });
  private readonly moving = signal(false);

  constructor() {
    afterRenderEffect((onCleanup) => {
      const element = this.scroller().nativeElement;
      const observer = new ResizeObserver(() => this.space.set(element.clientWidth));
      observer.observe(element);
      onCleanup(() => observer.disconnect());
    });
    afterRenderEffect(() => {
      for (const { nativeElement } of this.drawn()) this.virtual.measureElement(nativeElement);
    });
    // A cell far away is drawn only after the list has scrolled to it.
    afterRenderEffect(() => {
      this.shown();
      if (!this.moving()) return;
      const { row, column } = this.at();
      const cell = this.scroller().nativeElement.querySelector<HTMLElement>(`[data-cell="${row}:${column}"]`);
      if (!cell) return;
      cell.focus();
      this.moving.set(false);
    });
  }

  protected column(head: GridHead<T>): GridColumn<T> {
    return head.columnDef.meta!.column as unknown as GridColumn<T>;
  }

  protected text(column: GridColumn<T>, row: T): string {
    return textOf(column, valueOf(column, row));
  }

  protected groupText(row: GridRow<T>): string {
    const column = this.options().columns.find(({ field }) => field === row.groupingColumnId)!;
    return textOf(column, row.groupingValue) || '(vide)';
  }

  protected classOf(row: T): string {
    return [this.options().rowClass?.(row) ?? '', ...(rowClasses(row as object) ?? [])].join(' ');
  }

  /** Avatars stand before the first column that has a title. */
  protected faceOf(column: GridColumn<T>, row: T) {
    const { avatar, columns } = this.options();
    return avatar && column === columns.find(({ title }) => title.trim()) ? avatar(row) : undefined;
  }

  protected sort(head: GridHead<T>): void {
    this.grid.sorting.set([{ id: head.id, desc: head.getIsSorted() === 'asc' }]);
  }

  protected resize(head: GridHead<T>, event: Event): void {
    const header = this.grid.table.getFlatHeaders().find(({ column }) => column.id === head.id);
    header?.getResizeHandler()(event);
  }

  protected isSelected(row: T): boolean {
    return this.selected().has(this.idOf(row));
  }

  protected select(row: T, selected: boolean): void {
    const others = this.selection().filter((other) => this.idOf(other) !== this.idOf(row));
    this.selection.set(selected ? [...others, row] : others);
  }

  /** Selects or frees what the filters let through, and leaves the others as they are. */
  protected selectAll(selected: boolean): void {
    const found = new Set(this.found().map(this.idOf));
    const others = this.selection().filter((row) => !found.has(this.idOf(row)));
    this.selection.set(selected ? [...others, ...this.found()] : others);
  }

  protected isOpen(row: GridRow<T>): boolean {
    return this.open().has(row.id);
  }

  protected toggle(row: GridRow<T>): void {
    this.open.update((open) => {
      const next = new Set(open);
      if (!next.delete(row.id)) next.add(row.id);
      return next;
    });
  }

  protected click(event: Event, row: T, field: string): void {
    const control = (event.target as Element).closest(ownControl);
    if (control && (event.currentTarget as Element).contains(control)) return;
    this.pick(row, field);
  }

  private pick(row: T, field: string): void {
    if ((this.options().selectable ?? 'row') === 'row') this.selection.set([row]);
    this.picked.emit({ row, field });
  }

  /** Tab enters the grid at one cell; the arrows do the rest. */
  protected isStop(row: number, column: number): boolean {
    const at = this.at();
    const first = this.shown()[0]?.index ?? -1;
    const last = this.shown().at(-1)?.index ?? -1;
    const stop = at.row < 0 ? -1 : Math.min(Math.max(at.row, first), last);
    return row === stop && column === at.column;
  }

  protected enter(row: number, column: number): void {
    this.at.set({ row, column });
  }

  protected keydown(event: KeyboardEvent): void {
    const target = event.target as HTMLElement;
    const cell = target.closest<HTMLElement>('[data-cell]');
    if (!cell) return;
    if (target !== cell) {
      if (event.key === 'Escape') cell.focus();
      return;
    }
    const { row, column } = this.at();
    const lastColumn = this.grid.heads().length - (this.lead() ? 0 : 1);
    const lastRow = this.items().length - 1;
    const moves: Record<string, () => readonly [number, number]> = {
      ArrowUp: () => [row - 1, column],
      ArrowDown: () => [row + 1, column],
      ArrowLeft: () => [row, column - 1],
      ArrowRight: () => [row, column + 1],
      PageUp: () => [Math.max(row - 10, 0), column],
      PageDown: () => [row + 10, column],
      Home: () => (event.ctrlKey ? [0, 0] : [row, 0]),
      End: () => (event.ctrlKey ? [lastRow, lastColumn] : [row, lastColumn]),
    };
    if (event.altKey && event.key === 'ArrowDown') cell.querySelector<HTMLElement>('.menu')?.click();
    else if (event.key in moves) {
      const [nextRow, nextColumn] = moves[event.key]();
      const next = {
        row: Math.min(Math.max(nextRow, -1), lastRow),
        column: Math.min(Math.max(nextColumn, 0), lastColumn),
      };
      this.at.set(next);
      if (next.row >= 0) this.virtual.scrollToIndex(next.row);
      this.moving.set(true);
    } else if (event.key === 'Enter' || event.key === ' ') {
      const controls = cell.querySelectorAll<HTMLElement>(ownControl);
      if (event.key === ' ' && this.multiple() && row >= 0) {
        const { original } = this.items()[row].row;
        this.select(original.row, !this.isSelected(original.row));
      } else if (controls.length > 1 && row >= 0) controls[0].focus();
      else (controls[0] ?? cell).click();
    } else return;
    event.preventDefault();
  }
}
