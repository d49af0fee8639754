import { type Signal, computed, linkedSignal, signal } from '@angular/core';
import {
  type Column,
  type ColumnDef,
  type Row,
  columnFilteringFeature,
  columnGroupingFeature,
  columnOrderingFeature,
  columnPinningFeature,
  columnResizingFeature,
  columnSizingFeature,
  createExpandedRowModel,
  createFilteredRowModel,
  createGroupedRowModel,
  createSortedRowModel,
  injectTable,
  metaHelper,
  rowExpandingFeature,
  rowSortingFeature,
  tableFeatures,
} from '@tanstack/angular-table';
import { media } from '../media/media.ts';
import { fold, matches } from '../text/fold.ts';
import { type GridColumn, type GridOptions, type Kind, kindOf, textOf, valueAt, valueOf } from './column.ts';
import { type Filter, testOf } from './filter.ts';
import { rowChanges } from './rowState.ts';

const features = tableFeatures({
  rowSortingFeature,
  sortedRowModel: createSortedRowModel(),
  columnFilteringFeature,
  filteredRowModel: createFilteredRowModel(),
  columnGroupingFeature,
  groupedRowModel: createGroupedRowModel(),
  rowExpandingFeature,
  expandedRowModel: createExpandedRowModel(),
  columnSizingFeature,
  columnResizingFeature,
  columnPinningFeature,
  columnOrderingFeature,
  columnMeta: metaHelper<{ column: GridColumn; kind: Kind }>(),
});

/**
 * A row with the values that its columns had when it was last read. Rows are often entities that change in place:
 * the table arranges these copies, so that it starts anew exactly when a value that it shows has changed.
 */
export interface Line<T> {
  readonly row: T;
  readonly key: string;
  readonly values: readonly unknown[];
  readonly text: string;
}
export type GridRow<T> = Row<typeof features, Line<T>>;
export type GridHead<T> = Column<typeof features, Line<T>>;

const same = (a: unknown, b: unknown): boolean =>
  a === b || (a instanceof Date && b instanceof Date && a.getTime() === b.getTime());

const sameLines = <T>(a: readonly Line<T>[], b: readonly Line<T>[]): boolean =>
  a.length === b.length &&
  a.every((line, i) => line.row === b[i].row && line.values.every((value, j) => same(value, b[i].values[j])));

export function linesOf<T>(rows: readonly T[], { columns, key = 'id' }: GridOptions<T>): readonly Line<T>[] {
  const taken = new Set<string>();
  return rows.map((row, i) => {
    let id = String(valueAt(row, key) ?? i);
    if (taken.has(id)) id += `#${i}`;
    taken.add(id);
    const values = columns.map((column) => valueOf(column, row) ?? undefined);
    let text: string | undefined;
    return {
      row,
      key: id,
      values,
      get text() {
        return (text ??= fold(values.map((value, j) => textOf(columns[j], value)).join(' ')));
      },
    };
  });
}

const collator = new Intl.Collator('fr-CA', { numeric: true });
const compare = (a: unknown, b: unknown): number =>
  typeof a === 'string' || typeof b === 'string'
    ? collator.compare(String(a), String(b))
    : Number(a) - Number(b);

const narrowest = 96;

/** Sorting, filters, groups, widths and order of the columns: everything about a grid that can't be seen. */
export function injectGridTable<T>(
  rows: Signal<readonly T[]>,
  options: Signal<GridOptions<T>>,
  space: Signal<number>,
) {
  const search = signal('');
  const sorting = linkedSignal(() => {
    const { sort } = options();
    return sort ? [{ id: sort.field, desc: sort.desc ?? false }] : [];
  });
  const grouping = linkedSignal(() => [options().group ?? []].flat());
  const columnSizing = signal<Record<string, number>>({});
  const columnOrder = signal<string[]>([]);
  const fixed = linkedSignal(() =>
    options()
      .columns.filter((column) => column.fixed)
      .map(({ field }) => field),
  );

  const lines = computed(() => (rowChanges(), linesOf(rows(), options())), { equal: sameLines });
  const found = computed(() =>
    search().trim() ? lines().filter(({ text }) => matches(text, search())) : lines(),
  );
  const kinds = computed(
    () =>
      options().columns.map((column, i) =>
        kindOf(column, lines().find(({ values }) => (values[i] ?? '') !== '')?.values[i]),
      ),
    { equal: (a, b) => a.join() === b.join() },
  );

  const shown = computed(() =>
    options().columns.filter((column) => !column.hidden && (!column.media || media(column.media)())),
  );
  const sizes = computed(() => {
    const widthOf = (column: GridColumn<T>) => columnSizing()[column.field] ?? column.width;
    const free = shown().filter((column) => widthOf(column) === undefined).length;
    const taken = shown().reduce((sum, column) => sum + (widthOf(column) ?? 0), 0);
    return { share: Math.max(narrowest, Math.floor((space() - taken) / free)), widthOf };
  });

  const definitions = computed(() =>
    shown().map((column): ColumnDef<typeof features, Line<T>> => {
      const at = options().columns.indexOf(column);
      const kind = kinds()[at];
      const sorted = (line: Line<T>) => (column.values ? textOf(column, line.values[at]) : line.values[at]);
      return {
        id: column.field,
        accessorFn: (line: Line<T>) => line.values[at],
        size: column.width ?? sizes().share,
        minSize: 32,
        enableSorting: column.sortable ?? true,
        sortUndefined: 'last',
        sortFn: (a, b) => compare(sorted(a.original), sorted(b.original)),
        filterFn: Object.assign(
          (row: GridRow<T>, _: string, test: (value: unknown) => boolean) =>
            test(
              column.filterable === 'multiple'
                ? textOf(column, row.original.values[at])
                : row.original.values[at],
            ),
          { resolveFilterValue: (filter: Filter) => testOf(kind, filter) as never },
        ),
        meta: { column: column as unknown as GridColumn, kind },
      };
    }),
  );

  const table = injectTable<typeof features, Line<T>>(() => ({
    features,
    columns: definitions(),
    data: found() as Line<T>[],
    getRowId: (line) => line.key,
    enableMultiSort: false,
    enableSortingRemoval: false,
    groupedColumnMode: false,
    autoResetExpanded: false,
    columnResizeMode: 'onChange',
    initialState: { expanded: true },
    state: {
      // Groups stand in their own order, whatever their rows are sorted by.
      sorting: [
        ...grouping().map((id) => ({ id, desc: sorting().some((sort) => sort.id === id && sort.desc) })),
        ...sorting(),
      ],
      grouping: grouping(),
      columnSizing: columnSizing(),
      columnOrder: columnOrder(),
      // On a phone they would leave no room for the others.
      columnPinning: { start: space() < 480 ? [] : fixed(), end: [] },
    },
    onColumnSizingChange: (next) =>
      columnSizing.update((old) => (typeof next === 'function' ? next(old) : next)),
  }));
  const heads = computed(() => [...table.getStartLeafColumns(), ...table.getCenterLeafColumns()]);
  return { table, heads, lines, search, sorting, grouping, fixed, columnOrder };
}

export type GridTable<T> = ReturnType<typeof injectGridTable<T>>;
