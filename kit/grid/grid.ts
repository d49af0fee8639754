import {
  CdkDrag,
  type CdkDragDrop,
  CdkDragHandle,
  CdkDragPreview,
  CdkDropList,
  moveItemInArray,
} from '@angular/cdk/drag-drop';
import { CdkConnectedOverlay } from '@angular/cdk/overlay';
import { NgTemplateOutlet } from '@angular/common';
import {
  ApplicationRef,
  Component,
  ElementRef,
  Injector,
  type TemplateRef,
  afterNextRender,
  afterRenderEffect,
  booleanAttribute,
  computed,
  contentChild,
  contentChildren,
  inject,
  input,
  model,
  output,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Avatar, type Face } from '../avatar/avatar.ts';
import { ChoiceField } from '../fields/choice.ts';
import { Field } from '../fields/field.ts';
import { EmptyIcon } from '../icons/emptyIcon.ts';
import { Icon } from '../icons/icon.ts';
import { toggled } from '../values/toggled.ts';
import { unbroken } from '../text/unbroken.ts';
import {
  type GridColumn,
  type GridOptions,
  type Kind,
  choicesOf,
  hasMenu,
  headingsOf,
  textOf,
  withAvatar,
} from './column.ts';
import { ColumnMenu } from './columnMenu.ts';
import { type GridEdit, GridEditing } from './editing.ts';
import { CellFocus, type Place } from './keyboard.ts';
import { rowClasses } from './rowState.ts';
import { GridSelection } from './selection.ts';
import { type Sheet, sheetOf } from './sheet.ts';
import { type GridHead, type GridRow, injectGridTable } from './table.ts';
import { GridCell, GridDetail, GridHeader } from './templates.ts';
import { Tools } from './tools.ts';
import { type Placed, injectDrawnLines } from './drawnLines.ts';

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

/** A column, and what each of its cells asks for: there are hundreds. */
interface Cell<T> {
  readonly id: string;
  readonly head: GridHead<T>;
  readonly column: GridColumn<T>;
  readonly kind: Kind;
  /** As in `data-cell`, which begins with the row. */
  readonly place: number;
  /** Where a column stays while the others scroll. */
  readonly start: number | null;
  /** Its classes. */
  readonly look: string;
  readonly face?: (row: T) => Face;
  readonly template?: TemplateRef<unknown>;
}

const controls = 'button, a, input, select, textarea, label, [role=button], [role=checkbox]';

/**
 * A list of records: `<app-grid [rows]="enfants()" [options]="grille" (picked)="open($event.row)" />`.
 * Its looks come from templates inside it: `gridCell`, `gridHeader`, `gridDetail`. `app-tools` above it holds what else
 * can be done there.
 */
@Component({
  selector: 'app-grid',
  imports: [
    Avatar,
    CdkConnectedOverlay,
    CdkDrag,
    CdkDragHandle,
    CdkDragPreview,
    CdkDropList,
    ChoiceField,
    ColumnMenu,
    EmptyIcon,
    Field,
    Icon,
    MatButton,
    NgTemplateOutlet,
    Tools,
  ],
  templateUrl: './grid.html',
  styleUrl: './grid.scss',
  host: {
    '[style.height]': 'options().height',
    '[class.cells]': "options().selectable === 'cell'",
    '[class.narrow]': 'grid.isNarrow()',
    // Once for all cells: there are hundreds.
    '(click)': 'click($event)',
    '(focusin)': 'enter($event)',
    '(keydown)': 'keydown($event)',
  },
})
export class Grid<T> {
  readonly rows = input.required<readonly T[]>();
  readonly options = input.required<GridOptions<T>>();
  /** Rows are on their way: as long as there are none, their places show. */
  readonly loading = input(false, { transform: booleanAttribute });
  /** They did not come: nobody must believe that there are none. */
  readonly failed = input(false, { transform: booleanAttribute });
  /** What the list holds, for those who don't see it. */
  readonly label = input('Liste');
  /** Shows one page of the rows; search, sorting and exports still know them all. Goes with `app-grid-pages`. */
  readonly page = input<{ readonly index: number; readonly size: number }>();
  readonly selection = model<readonly T[]>([]);
  readonly picked = output<GridPick<T>>();
  /** A cell took a new value. */
  readonly edited = output<GridEdit<T>>();
  /** A batch of new values was written onto its rows. */
  readonly saved = output<readonly GridEdit<T>[]>();
  /** All rows in the order that the user gave them. */
  readonly reordered = output<readonly T[]>();

  private readonly cells = contentChildren(GridCell);
  private readonly headers = contentChildren(GridHeader);
  protected readonly detail = contentChild(GridDetail, { descendants: false });
  protected readonly headerTemplates = computed(
    () => new Map(this.headers().map((header) => [header.gridHeader(), header.template])),
  );

  /** The screen's own row of tools has the search and the exports. */
  readonly hasToolsOutside = signal(false);

  private readonly application = inject(ApplicationRef);
  private readonly injector = inject(Injector);
  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  private readonly drawn = viewChildren<ElementRef<HTMLElement>>('line');
  private readonly editor = viewChild<ElementRef<HTMLElement>>('editor');
  private readonly entry = viewChild(Field);
  private readonly space = signal(0);

  protected readonly multiple = computed(() => this.options().selectable === 'multiple');
  /** Width of the first column, which holds the handles, the boxes and the buttons of the details. */
  protected readonly lead = computed(
    () => (this.options().rowReorder ? 36 : 0) + (this.multiple() ? 40 : 0) + (this.detail() ? 40 : 0),
  );
  protected readonly grid = injectGridTable(
    this.rows,
    this.options,
    computed(() => this.space() - this.lead()),
  );
  /** Width of the columns that stay in place. */
  protected readonly kept = computed(
    () =>
      this.lead() +
      this.grid.heads().reduce((sum, head) => sum + (head.getIsPinned() ? head.getSize() : 0), 0),
  );
  protected readonly width = computed(
    () => this.lead() + this.grid.heads().reduce((sum, head) => sum + head.getSize(), 0),
  );
  protected readonly columns = computed((): readonly Cell<T>[] => {
    const { avatar } = this.options();
    const named = withAvatar(this.options());
    const templates = new Map(this.cells().map((cell) => [cell.gridCell(), cell.template]));
    const lead = this.lead();
    return this.grid.heads().map((head, i) => {
      const column = this.column(head);
      const { kind } = head.columnDef.meta!;
      const start = head.getIsPinned() ? head.getStart('start') + lead : null;
      const face = column === named ? avatar : undefined;
      const look = [
        start === null ? '' : 'fixed',
        kind === 'number' ? 'number' : '',
        column.wraps ? 'whole' : '',
        face ? 'person' : '',
      ];
      const place = lead ? i + 1 : i;
      const template = templates.get(head.id);
      return { id: head.id, head, column, kind, place, start, look: look.join(' '), face, template };
    });
  });
  protected readonly headings = computed(() => headingsOf(this.columns().map(({ column }) => column)));

  private readonly open = signal<ReadonlySet<string>>(new Set());
  protected readonly items = computed(() => {
    const { index = 0, size = Infinity } = this.page() ?? {};
    const start = index && index * size;
    const rows = this.grid.table.getRowModel().rows.slice(start, start + size);
    return rows.flatMap((row): Item<T>[] => {
      const item = { key: row.id, row };
      const isOpen = this.detail() && !row.getIsGrouped() && this.open().has(row.id);
      return isOpen ? [item, { key: `${row.id}+`, row, detail: true }] : [item];
    });
  });
  /** The rows that search and filters let through. */
  readonly found = computed(() => this.grid.table.getFilteredRowModel().rows.map((row) => row.original.row));

  /** The same rows in the order in which they stand. */
  readonly ordered = computed(() => this.grid.table.getSortedRowModel().rows.map((row) => row.original.row));

  readonly search = this.grid.search;
  readonly isFiltered = computed(() => this.found().length !== this.rows().length);

  private readonly drawnLines = injectDrawnLines<Item<T>>({
    items: this.items,
    scroller: this.scroller,
    drawn: this.drawn,
    heightOf: (item) => this.heightOf(item),
    usualHeight: computed(() => this.options().usualHeight),
    isNarrow: this.grid.isNarrow,
  });
  protected readonly shown = this.drawnLines.shown;
  protected readonly before = this.drawnLines.before;
  protected readonly after = this.drawnLines.after;

  private readonly markable = computed(() => (this.options().marksAll ? this.rows() : this.found()));
  protected readonly chosen = new GridSelection<T>(this.selection, this.markable, this.options);
  protected readonly emptyText = computed(() => {
    if (this.rows().length) return 'Aucun résultat.';
    if (this.failed()) return "La liste n'a pas pu être chargée.";
    const { empty = 'Aucun élément à afficher.' } = this.options();
    return unbroken(typeof empty === 'string' ? empty : empty());
  });
  protected readonly editing = new GridEditing<T>(this.options, (edit) => this.edited.emit(edit));
  /** While none is, nobody looks through all cells for the open one. */
  private readonly isEditing = computed(() => !!this.editing.open());
  protected readonly choicesOf = choicesOf;
  protected readonly hasMenu = hasMenu;
  protected readonly failure = signal('');
  protected readonly menu = signal<{ readonly head: GridHead<T>; readonly origin: HTMLElement } | null>(null);

  protected readonly focus = new CellFocus({
    element: () => this.scroller().nativeElement,
    drawn: this.shown,
    last: () => ({
      row: this.items().length - 1,
      column: this.grid.heads().length - (this.lead() ? 0 : 1),
    }),
    scrollTo: this.drawnLines.scrollTo,
  });

  constructor() {
    afterRenderEffect((onCleanup) => {
      const element = this.scroller().nativeElement;
      const observer = new ResizeObserver(() => this.space.set(element.clientWidth));
      observer.observe(element);
      onCleanup(() => observer.disconnect());
    });
    afterRenderEffect(() => this.focus.follow());
    // Last: a cell that has just opened keeps the focus inside.
    afterRenderEffect(() => {
      if (!this.isEditing()) return;
      const entry = this.editor()?.nativeElement.querySelector<HTMLInputElement>('input, select');
      entry?.focus();
      entry?.select?.();
    });
  }

  protected tabIndexOf(stop: Place, row: number, column: number): 0 | -1 {
    return row === stop.row && column === stop.column ? 0 : -1;
  }

  protected column(head: GridHead<T>): GridColumn<T> {
    return head.columnDef.meta!.column as unknown as GridColumn<T>;
  }

  protected text(column: GridColumn<T>, row: T): string {
    return textOf(column, this.editing.valueOf(column, row));
  }

  protected groupText(row: GridRow<T>): string {
    const { columns, groupText } = this.options();
    const column = columns.find(({ field }) => field === row.groupingColumnId)!;
    const rows = row.getLeafRows().map(({ original }) => original.row);
    const text = this.text(column, rows[0]) || '(vide)';
    return groupText ? groupText(text, rows) : `${text} (${rows.length})`;
  }

  /** A cell that is open leaves its row as high as it was. */
  protected heightOf(item: (Item<T> & Partial<Placed>) | undefined): number | null {
    if (!item || item.detail || item.row.getIsGrouped()) return null;
    const { row } = item.row.original;
    const isOpen = item.end !== undefined && this.editing.open()?.row === row;
    return isOpen ? item.end! - item.start! : (this.options().rowHeight?.(row) ?? null);
  }

  /** For the next page of a list that the server gives page by page. */
  scrollToTop(): void {
    this.scroller().nativeElement.scrollTop = 0;
  }

  protected classOf(row: T): string {
    return [this.options().rowClass?.(row) ?? '', ...(rowClasses(row as object) ?? [])].join(' ');
  }

  protected lookOf({ column, look }: Cell<T>, row: T): string {
    if (!column.editable) return look;
    const { editing } = this;
    const marks = [
      editing.canEdit(column, row) ? 'editable' : '',
      editing.isOpen(row, column.field) ? 'open' : '',
      editing.isPending(row, column.field) ? 'pending' : '',
    ];
    return `${look} ${marks.join(' ')}`;
  }

  protected sortOf(head: GridHead<T>): 'ascending' | 'descending' | null {
    const sort = this.grid.sort();
    return sort?.field === head.id ? (sort.desc ? 'descending' : 'ascending') : null;
  }

  protected sort(head: GridHead<T>): void {
    this.grid.sort.set({ field: head.id, desc: this.sortOf(head) === 'ascending' });
  }

  protected resize(head: GridHead<T>, event: Event): void {
    this.grid.holdBefore(head.id);
    const header = this.grid.table.getFlatHeaders().find(({ column }) => column.id === head.id);
    header?.getResizeHandler()(event);
  }

  protected moveColumn({ previousIndex, currentIndex }: CdkDragDrop<unknown>): void {
    const order = this.grid.heads().map(({ id }) => id);
    moveItemInArray(order, previousIndex, currentIndex);
    this.grid.columnOrder.set(order);
  }

  /** Rows can change places only while all of them show in their own order. */
  protected readonly canReorder = computed(
    () =>
      !!this.options().rowReorder &&
      !this.grid.sort() &&
      !this.grid.grouping().length &&
      this.found().length === this.rows().length,
  );

  private moveRow(from: number, to: number): void {
    if (!this.canReorder() || to < 0 || to >= this.rows().length) return;
    const rows = [...this.rows()];
    moveItemInArray(rows, from, to);
    this.reordered.emit(rows);
  }

  protected drop({ previousIndex, currentIndex }: CdkDragDrop<unknown>): void {
    // Open details stand between the rows, and are none.
    const drawn = this.shown().filter(({ detail }) => !detail);
    const first = this.rows().indexOf(drawn[0]!.row.original.row);
    this.moveRow(first + previousIndex, first + currentIndex);
  }

  protected isOpen(row: GridRow<T>): boolean {
    return this.open().has(row.id);
  }

  protected toggle(row: GridRow<T>): void {
    this.open.update((open) => toggled(open, row.id));
  }

  /** The place of the cell in which something happens; none in a list that stands in the details of a row. */
  private placeOf({ target, currentTarget }: Event): Place | undefined {
    const cell = (target as Element).closest<HTMLElement>('[data-cell]');
    if (cell?.closest('app-grid') !== currentTarget) return undefined;
    const [row, column] = cell.dataset['cell']!.split(':').map(Number);
    return { row: row!, column: column! };
  }

  /** The keyboard goes on from the cell that has the focus, not from what stands in it. */
  protected enter(event: FocusEvent): void {
    const place = (event.target as Element).matches('[data-cell]') && this.placeOf(event);
    if (place) this.focus.enter(place);
  }

  protected click(event: Event): void {
    const place = this.placeOf(event);
    const item = place && this.items()[place.row];
    const column = this.columns().find((cell) => cell.place === place?.column)?.column;
    if (!column || !item || item.detail || item.row.getIsGrouped()) return;
    const { row } = item.row.original;
    const target = event.target as Element;
    if (target.closest('[data-cell]')!.contains(target.closest(controls))) return;
    if (this.editing.canEdit(column, row)) {
      if (this.finish()) this.openCell(column, row);
      return;
    }
    if ((this.options().selectable ?? 'row') === 'row') this.selection.set([row]);
    this.picked.emit({ row, field: column.field });
  }

  /** Drawn at once: the next key belongs into it. */
  private openCell(column: GridColumn<T>, row: T): void {
    this.editing.start(column, row);
    this.application.tick();
  }

  /** Closes the open cell, unless what stands in it can't be taken. */
  protected finish(): boolean {
    return !this.entry()?.isUnread() && this.editing.finish();
  }

  protected leaveCell(event: FocusEvent): void {
    if (!(event.currentTarget as Element).contains(event.relatedTarget as Element | null)) this.finish();
  }

  protected saveBatch(): void {
    if (this.finish() && this.editing.pending().length) this.saved.emit(this.editing.writeAll());
  }

  async saveAsExcel(): Promise<void> {
    await this.export(this.options().excelFileName ?? 'Liste.xlsx', async (sheet) =>
      (await import('./exports.ts')).saveAsExcel(sheet),
    );
  }

  async saveAsPdf(): Promise<void> {
    const during = this.options().duringPdfExport ?? ((work) => work());
    await this.export(this.options().pdfFileName ?? 'Liste.pdf', (sheet) =>
      during(async () => (await import('./exports.ts')).saveAsPdf(sheet)),
    );
  }

  private async export(fileName: string, write: (sheet: Sheet<T>) => Promise<void>): Promise<void> {
    const sheet = sheetOf(fileName, this.grid, this.options().columns, (row) => this.groupText(row));
    this.failure.set('');
    try {
      await write(sheet);
    } catch (error) {
      console.error(error);
      this.failure.set("Le fichier n'a pas pu être créé. Essayez de nouveau.");
    }
  }

  protected keydown(event: KeyboardEvent): void {
    const target = event.target as HTMLElement;
    const cell = target.closest<HTMLElement>('[data-cell]');
    if (!cell) return;
    const used = target === cell ? this.keyOnCell(event, cell) : this.keyInCell(event, cell);
    if (used) event.preventDefault();
  }

  /** Escape and Enter lead back from what stands in a cell to the cell, Tab to the next one that can be changed. */
  private keyInCell({ key, shiftKey }: KeyboardEvent, cell: HTMLElement): boolean {
    if (key === 'Tab' && this.editing.open()) return !this.finish() || this.openNext(shiftKey ? -1 : 1);
    if (key === 'Escape') this.editing.cancel();
    else if (key !== 'Enter' || !this.editing.open() || !this.finish()) return false;
    cell.focus();
    return true;
  }

  private openNext(by: -1 | 1): boolean {
    const heads = this.grid.heads();
    const lead = this.lead() ? 1 : 0;
    const at = this.focus.at();
    const last = this.items().length * heads.length;
    for (let i = at.row * heads.length + at.column - lead + by; i >= 0 && i < last; i += by) {
      const { row, detail } = this.items()[Math.floor(i / heads.length)]!;
      const column = this.column(heads[i % heads.length]!);
      if (detail || row.getIsGrouped() || !this.editing.canEdit(column, row.original.row)) continue;
      this.focus.goTo({ row: Math.floor(i / heads.length), column: (i % heads.length) + lead });
      this.openCell(column, row.original.row);
      return true;
    }
    return false;
  }

  private keyOnCell(event: KeyboardEvent, cell: HTMLElement): boolean {
    const { row } = this.focus.at();
    const next = this.focus.moved(event);
    const item = this.items()[row]?.row;
    if (next) this.focus.goTo(next);
    else if (event.altKey && row < 0 && event.key === 'ArrowDown')
      cell.querySelector<HTMLElement>('.menu')?.click();
    else if (event.altKey && item && this.canReorder() && /^Arrow(Up|Down)$/.test(event.key)) {
      const from = this.rows().indexOf(item.original.row);
      this.moveRow(from, from + (event.key === 'ArrowUp' ? -1 : 1));
      // The row takes the focus along to its new place.
      const place = () => this.items().findIndex(({ key }) => key === item.id);
      afterNextRender(() => this.focus.goTo({ ...this.focus.at(), row: place() }), {
        injector: this.injector,
      });
    } else if (event.key === ' ' && this.multiple() && item && !item.getIsGrouped())
      this.chosen.toggle(item.original.row);
    else if (['Enter', ' ', 'F2'].includes(event.key)) {
      const inside = cell.querySelectorAll<HTMLElement>(controls);
      if (inside.length > 1 && row >= 0) inside[0].focus();
      else (inside[0] ?? cell).click();
    } else return false;
    return true;
  }
}
