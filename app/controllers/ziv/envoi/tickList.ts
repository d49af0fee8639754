import { Component, computed, input, output } from '@angular/core';

interface Named {
  readonly id: string | number;
  readonly nom: string | null;
}

/** What was ticked or cleared. */
export interface Ticked<T> {
  readonly rows: readonly T[];
  readonly on: boolean;
}

/** Names to tick, one by one or all at once. */
@Component({
  selector: 'app-tick-list',
  template: `
    <fieldset>
      <legend>{{ title() }}</legend>
      @let count = chosenCount();
      <label class="all">
        <input
          #all
          type="checkbox"
          [disabled]="!rows().length"
          [checked]="count > 0 && count === rows().length"
          [indeterminate]="count > 0 && count < rows().length"
          (change)="ticked.emit({ rows: rows(), on: all.checked })"
        />
        Tous ({{ count }} / {{ rows().length }})
      </label>
      @for (row of sorted(); track row.id) {
        <label>
          <input
            #box
            type="checkbox"
            [checked]="chosen().includes(row)"
            (change)="ticked.emit({ rows: [row], on: box.checked })"
          />
          {{ row.nom }}
        </label>
      }
    </fieldset>
  `,
  styles: `
    fieldset {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(240px, 100%), 1fr));
      margin: 0 0 16px;
      padding: 4px 16px 8px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
    }
    legend {
      padding: 0 4px;
      font: var(--mat-sys-title-small);
    }
    label {
      display: flex;
      align-items: center;
      gap: 10px;
      min-height: 44px;
    }
    .all {
      grid-column: 1 / -1;
      font-weight: 600;
    }
    input {
      flex: none;
      width: 20px;
      height: 20px;
      margin: 0;
    }
  `,
})
export class TickList<T extends Named> {
  readonly title = input.required<string>();
  readonly rows = input.required<readonly T[]>();
  readonly chosen = input.required<readonly T[]>();
  readonly ticked = output<Ticked<T>>();

  protected readonly sorted = computed(() =>
    this.rows().toSorted((a, b) => (a.nom ?? '').localeCompare(b.nom ?? '', 'fr', { numeric: true })),
  );
  protected readonly chosenCount = computed(
    () => this.rows().filter((row) => this.chosen().includes(row)).length,
  );
}
