import { type Signal, type WritableSignal, computed, linkedSignal, signal } from '@angular/core';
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
  injectTable,
  metaHelper,
  rowExpandingFeature,
  tableFeatures,
} from '@tanstack/angular-table';
import { media } from '../media/media.ts';
import { matches } from '../text/fold.ts';
import { type Line, linesOf, sameLines, sortLines } from './arrange.ts';
import { type GridColumn, type GridOptions, type Kind, kindOf, textOf, withAvatar } from './column.ts';
import { type Filter, testOf } from './filter.ts';
import { rowChanges } from './rowState.ts';
import { narrowest, sharesOf } from './widths.ts';

const features = tableFeatures({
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

export type GridRow<T> = Row<typeof features, Line<T>>;
export type GridHead<T> = Column<typeof features, Line<T>>;

/** Begins as the options say. What the user then chooses stays, also when a screen makes the same options anew. */
const begin = <V>(read: () => V): WritableSignal<V> =>
  linkedSignal(computed(read, { equal: (a, b) => JSON.stringify(a) === JSON.stringify(b) }));

/** A column as the library takes it; `at`: the place of its value in each line. */
function definitionOf<T>(
  column: GridColumn<T>,
  at: number,
  kind: Kind,
  sizes: { readonly size?: number; readonly maxSize: number },
): ColumnDef<typeof features, Line<T>> {
  return {
    id: column.field,
    accessorFn: (line: Line<T>) => line.values[at],
    // Several hours of a day have one text, and are one group; two choices of one name stay two.
    getGroupingValue: ({ values }: Line<T>) =>
      kind === 'text' || kind === 'choice' ? (values[at] ?? '') : textOf(column, values[at]),
    minSize: 32,
    ...sizes,
    filterFn: Object.assign(
      (row: GridRow<T>, _: string, test: (value: unknown) => boolean) =>
        test(
          column.filterable === 'multiple' || kind === 'text'
            ? textOf(column, row.original.values[at])
            : row.original.values[at],
        ),
      { resolveFilterValue: (filter: Filter) => testOf(kind, filter) as never },
    ),
    meta: { column: column as unknown as GridColumn, kind },
  };
}

/** Sorting, filters, groups, widths and order of the columns: everything about a grid that can't be seen. */
export function injectGridTable<T>(
  rows: Signal<readonly T[]>,
  options: Signal<GridOptions<T>>,
  space: Signal<number>,
) {
  const search = signal('');
  const sort = begin(() => options().sort);
  const grouping = begin(() => [options().group ?? []].flat());
  const columnSizing = signal<Record<string, number>>({});
  const columnOrder = signal<string[]>([]);
  const fixed = begin(() =>
    options()
      .columns.filter((column) => column.fixed)
      .map(({ field }) => field),
  );

  const lines = computed(() => (rowChanges(), linesOf(rows(), options())), { equal: sameLines });
  const sorted = computed(() => {
    const [order, groups] = [sort(), grouping()];
    // Groups stand in their own order, whatever their rows are sorted by.
    const ofGroups = groups.map((field) => ({ field, desc: order?.field === field && order.desc }));
    return sortLines(lines(), options().columns, order ? [...ofGroups, order] : ofGroups);
  });
  const found = computed(() =>
    search().trim() ? sorted().filter(({ text }) => matches(text, search())) : sorted(),
  );
  const kinds = computed(
    () =>
      options().columns.map((column, i) =>
        kindOf(column, lines().find(({ values }) => (values[i] ?? '') !== '')?.values[i]),
      ),
    { equal: (a, b) => a.join() === b.join() },
  );

  const isNarrow = computed(() => space() < 480);
  const isHidden = ({ field, hidden }: GridColumn<T>) =>
    hidden === 'grouped' ? grouping().includes(field) : !!hidden;
  const shown = computed(() =>
    options().columns.filter((column) => !isHidden(column) && (!column.media || media(column.media)())),
  );
  /** Groups also stand by a column that nobody sees. */
  const defined = computed(() =>
    options().columns.filter((column) => shown().includes(column) || grouping().includes(column.field)),
  );
  /** On a phone a column that stays leaves room for the others. */
  const widest = ({ field }: GridColumn<T>) =>
    isNarrow() && fixed().includes(field) ? space() * 0.45 : Infinity;
  const shares = computed(() => {
    const named = withAvatar(options());
    const measures = shown().map((column) => ({
      field: column.field,
      width: columnSizing()[column.field] ?? column.width,
      least: narrowest(column, column === named),
      widest: widest(column),
    }));
    return sharesOf(measures, space());
  });

  const definitions = computed(() =>
    defined().map((column) => {
      const at = options().columns.indexOf(column);
      const size = column.width ?? shares().get(column.field);
      return definitionOf<T>(column, at, kinds()[at], { size, maxSize: widest(column) });
    }),
  );

  const table = injectTable<typeof features, Line<T>>(() => ({
    features,
    columns: definitions(),
    data: found(),
    getRowId: (line) => line.key,
    groupedColumnMode: false,
    autoResetExpanded: false,
    columnResizeMode: 'onChange',
    initialState: { expanded: true },
    state: {
      grouping: grouping(),
      columnSizing: columnSizing(),
      columnOrder: columnOrder(),
      columnPinning: { start: isNarrow() ? fixed().slice(0, 1) : fixed(), end: [] },
    },
    onColumnSizingChange: (next) =>
      columnSizing.update((old) => (typeof next === 'function' ? next(old) : next)),
  }));
  /** Exchanges a column with its neighbour. */
  const move = (field: string, by: -1 | 1) => {
    const order = heads().map(({ id }) => id);
    const at = order.indexOf(field);
    if (order[at + by] === undefined) return;
    [order[at], order[at + by]] = [order[at + by], order[at]];
    columnOrder.set(order);
  };
  const heads = computed(() => {
    const fields = new Set(shown().map(({ field }) => field));
    return [...table.getStartLeafColumns(), ...table.getCenterLeafColumns()].filter(({ id }) =>
      fields.has(id),
    );
  });
  /**
   * The columns before this one stay as wide as they are while it takes another width: its edge would otherwise slip
   * away from the hand that moves it.
   */
  const holdBefore = (field: string) => {
    const before = heads().slice(
      0,
      heads().findIndex(({ id }) => id === field),
    );
    const held = Object.fromEntries(before.map((head) => [head.id, head.getSize()]));
    columnSizing.update((widths) => ({ ...widths, ...held }));
  };
  return {
    table,
    heads,
    lines,
    search,
    sort,
    grouping,
    fixed,
    columnSizing,
    columnOrder,
    move,
    holdBefore,
    isNarrow,
  };
}

export type GridTable<T> = ReturnType<typeof injectGridTable<T>>;
