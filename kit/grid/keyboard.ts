/** A cell by its line and its place in it. The headings are line -1. */
export interface Place {
  readonly row: number;
  readonly column: number;
}

const page = 10;

/** Where a key leads from a cell, within the last line and column; nothing for other keys. */
export function moved(event: KeyboardEvent, { row, column }: Place, last: Place): Place | undefined {
  const moves: Record<string, () => Place> = {
    ArrowUp: () => ({ row: row - 1, column }),
    ArrowDown: () => ({ row: row + 1, column }),
    ArrowLeft: () => ({ row, column: column - 1 }),
    ArrowRight: () => ({ row, column: column + 1 }),
    PageUp: () => ({ row: Math.max(row - page, 0), column }),
    PageDown: () => ({ row: row + page, column }),
    Home: () => ({ row: event.ctrlKey ? 0 : row, column: 0 }),
    End: () => ({ row: event.ctrlKey ? last.row : row, column: last.column }),
  };
  const next = event.altKey ? undefined : moves[event.key]?.();
  return (
    next && {
      row: Math.min(Math.max(next.row, -1), last.row),
      column: Math.min(Math.max(next.column, 0), last.column),
    }
  );
}
