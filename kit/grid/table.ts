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
import { fold, matches } from '../text/fold.ts';
import { same } from '../values/same.ts';
import {
  type GridColumn,
  type GridOptions,
  type GridSort,
  type Kind,
  kindOf,
  textOf,
  valueAt,
  valueOf,
  withAvatar,
} from './column.ts';
import { type Filter, testOf } from './filter.ts';
import { rowChanges } from './rowState.ts';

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

/**
 * A row with the values that its columns had when it was last read. Rows are often entities that change in place:
 * the table arranges these copies, so that it starts anew exactly when a value that it shows has changed.
 */
interface Line<T> {
  readonly row: T;
  readonly key: string;
  readonly values: readonly unknown[];
  readonly text: string;
}
export type GridRow<T> = Row<typeof features, Line<T>>;
export type GridHead<T> = Column<typeof features, Line<T>>;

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

/** Orders lines by one column after the other; empty values come last either way. */
export function sortLines<T>(
  lines: readonly Line<T>[],
  columns: readonly GridColumn<T>[],
  sorting: readonly GridSort[],
): readonly Line<T>[] {
  const orders = sorting.flatMap(({ field, desc }) => {
    const at = columns.findIndex((column) => column.field === field);
    return at < 0 ? [] : { at, column: columns[at], sign: desc ? -1 : 1 };
  });
  if (!orders.length) return lines;
  const keyed = lines.map((line) => ({
    line,
    keys: orders.map(({ at, column }) => {
      const value = line.values[at];
      if (column.values) return textOf(column, value);
      return value === undefined || typeof value === 'string' ? value || undefined : Number(value);
    }),
  }));
  keyed.sort((a, b) => {
    for (let i = 0; i < orders.length; i++) {
      const [x, y] = [a.keys[i], b.keys[i]];
      if (x === y) continue;
      if (x === undefined || y === undefined) return x === undefined ? 1 : -1;
      const order =
        typeof x === 'number' && typeof y === 'number' ? x - y : collator.compare(String(x), String(y));
      if (order) return order * orders[i].sign;
    }
    return 0;
  });
  return keyed.map(({ line }) => line);
}

/** A heading alone, as above the days of a month, keeps all of its width. */
export const hasMenu = ({ title, sortable, filterable }: Omit<GridColumn, 'value'>): boolean =>
  !!title.trim() && (sortable !== false || filterable !== false);

/** Room for the longest word of the heading, and for its menu. Names beside avatars need more than dates and numbers. */
const narrowest = (column: Omit<GridColumn, 'value'>, isName: boolean): number => {
  if (isName) return 176;
  const text = 7.5 * Math.max(...column.title.split(' ').map((word) => word.length));
  return hasMenu(column) ? Math.max(96, 54 + text) : Math.max(40, 24 + text);
};

/** Begins as the options say. What the user then chooses stays, also when a screen makes the same options anew. */
const begin = <V>(read: () => V): WritableSignal<V> =>
  linkedSignal(computed(read, { equal: (a, b) => JSON.stringify(a) === JSON.stringify(b) }));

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
  /** Columns without a width share what the others leave. */
  const shares = computed(() => {
    const least = (column: GridColumn<T>) => narrowest(column, column === withAvatar(options()));
    const widthOf = (column: GridColumn<T>) => columnSizing()[column.field] ?? column.width;
    const free = shown()
      .filter((column) => widthOf(column) === undefined)
      .toSorted((a, b) => widest(a) - widest(b) || least(b) - least(a));
    const taken = (column: GridColumn<T>) => Math.min(widthOf(column) ?? 0, widest(column));
    let left = shown().reduce((rest, column) => rest - taken(column), space());
    return new Map(
      free.map((column, i) => {
        const even = Math.max(least(column), left / (free.length - i));
        const share = Math.floor(Math.min(even, widest(column)));
        left -= share;
        return [column.field, share];
      }),
    );
  });

  const definitions = computed(() =>
    defined().map((column): ColumnDef<typeof features, Line<T>> => {
      const at = options().columns.indexOf(column);
      const kind = kinds()[at];
      return {
        id: column.field,
        accessorFn: (line: Line<T>) => line.values[at],
        // Several hours of a day have one text, and are one group; two choices of one name stay two.
        getGroupingValue: ({ values }: Line<T>) =>
          kind === 'text' || kind === 'choice' ? (values[at] ?? '') : textOf(column, values[at]),
        size: column.width ?? shares().get(column.field),
        minSize: 32,
        maxSize: widest(column),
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
