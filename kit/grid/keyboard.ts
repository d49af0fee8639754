import { computed, signal } from '@angular/core';

/** A cell by its line and its place in it. The headings are line -1. */
export interface Place {
  readonly row: number;
  readonly column: number;
}

const page = 10;

/** Where a key leads from a cell, within the last line and column; nothing for other keys. */
function moved(event: KeyboardEvent, { row, column }: Place, last: Place): Place | undefined {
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

/** What a grid tells of its cells. */
interface Cells {
  readonly element: () => HTMLElement;
  /** Lines far away are not drawn. */
  readonly drawn: () => readonly { readonly index: number }[];
  readonly last: () => Place;
  readonly scrollTo: (row: number) => void;
}

/** The one cell that the keyboard is on: Tab enters the grid there, the arrows do the rest. */
export class CellFocus {
  private readonly place = signal<Place>({ row: -1, column: 0 });
  readonly at = this.place.asReadonly();
  /** Where Tab enters: the same cell, or the nearest one that is drawn. */
  readonly stop = computed(
    (): Place => {
      const { row, column } = this.place();
      const drawn = this.cells.drawn();
      const [first, last] = [drawn[0]?.index ?? -1, drawn.at(-1)?.index ?? -1];
      return { row: row < 0 ? -1 : Math.min(Math.max(row, first), last), column };
    },
    { equal: (a, b) => a.row === b.row && a.column === b.column },
  );
  private readonly isWaiting = signal(false);
  private readonly cells: Cells;

  constructor(cells: Cells) {
    this.cells = cells;
  }

  /** Where a key leads from here; nothing for keys that don't move. */
  moved(event: KeyboardEvent): Place | undefined {
    return moved(event, this.place(), this.cells.last());
  }

  enter(place: Place): void {
    this.place.set(place);
  }

  goTo(place: Place): void {
    this.place.set(place);
    if (place.row >= 0) this.cells.scrollTo(place.row);
    this.isWaiting.set(!this.focus());
  }

  /** After new lines were drawn: a cell far away appears only once the list has scrolled to it. */
  follow(): void {
    this.cells.drawn();
    if (this.isWaiting() && this.focus()) this.isWaiting.set(false);
  }

  private focus(): boolean {
    const { row, column } = this.place();
    const cell = this.cells.element().querySelector<HTMLElement>(`[data-cell="${row}:${column}"]`);
    cell?.focus({ preventScroll: row >= 0 });
    // Beside columns that stay in place, the browser takes a cell that they cover for one in sight.
    cell?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    return !!cell;
  }
}
