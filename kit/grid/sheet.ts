import { type GridColumn, type Kind, isExported, kindOf, valueOf } from './column.ts';
import type { GridRow, GridTable } from './table.ts';

/** What a grid shows, ready for paper: groups stand as lines of their own. */
export interface Sheet<T> {
  readonly fileName: string;
  readonly columns: readonly {
    readonly column: GridColumn<T>;
    readonly width: number;
    readonly kind: Kind;
  }[];
  readonly lines: readonly ({ readonly row: T } | { readonly group: string })[];
}

/** All rows that the filters let through, in their order, whether drawn or not. */
export function sheetOf<T>(
  fileName: string,
  { table, heads }: Pick<GridTable<T>, 'table' | 'heads'>,
  all: readonly GridColumn<T>[],
  groupText: (row: GridRow<T>) => string,
): Sheet<T> {
  const lines = table
    .getGroupedRowModel()
    .rows.flatMap((row) =>
      row.getIsGrouped()
        ? [{ group: groupText(row) }, ...row.subRows.map((sub) => ({ row: sub.original.row }))]
        : [{ row: row.original.row }],
    );
  const shown = new Map(
    heads().map((head) => [head.columnDef.meta!.column as unknown as GridColumn<T>, head]),
  );
  const chosen = [...new Set([...shown.keys(), ...all])].filter((column) =>
    isExported(column, shown.has(column), fileName),
  );
  // The user's order stands while it names every column of the file.
  if (!chosen.every((column) => shown.has(column)))
    chosen.sort((one, other) => all.indexOf(one) - all.indexOf(other));
  const first = lines.find((line) => 'row' in line)?.row;
  const columns = chosen.map((column) => ({
    column: column.inFile ? { ...column, value: column.inFile } : column,
    width: shown.get(column)?.getSize() ?? column.width ?? 150,
    kind: shown.get(column)?.columnDef.meta!.kind ?? kindOf(column, first && valueOf(column, first)),
  }));
  return { fileName, columns, lines };
}
