import {
  Component,
  ViewEncapsulation,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { de } from '#domain/rules/noms';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Datacontext } from '../datacontext.ts';
import { type Child, type Row, declined, isChild } from './recipients.ts';

/** One of the two lists between which contacts move. */
@Component({
  selector: 'app-contact-list',
  template: `
    <header><ng-content /></header>
    <app-grid
      [label]="label()"
      [rows]="rows()"
      [options]="options()"
      [(selection)]="ticked"
      (picked)="toggle($event.row)"
    >
      <ng-template gridCell="name" [of]="rows()" let-row>
        <span class="name">
          <span>
            {{ row.name }}
            @if (declined(row); as why) {
              <small>{{ why }}</small>
            }
          </span>
          @if (isChild(row)) {
            <button
              matButton
              type="button"
              [id]="'ButtonSelectParents-' + row.id"
              [attr.aria-label]="'Parents ' + de(row.name)"
              (click)="$event.stopPropagation(); parents.emit(row)"
            >
              Parents
            </button>
          }
        </span>
      </ng-template>
    </app-grid>
  `,
  styleUrl: './contactList.scss',
  encapsulation: ViewEncapsulation.None,
  imports: [Grid, GridCell, MatButton],
})
export class ContactList {
  protected readonly de = de;
  readonly label = input.required<string>();
  readonly rows = input.required<readonly Row[]>();
  /** Says why nobody stands there. */
  readonly empty = input.required<string>();
  /** The parents of a child are to be chosen one by one. */
  readonly parents = output<Child>();

  private readonly grid = viewChild.required<Grid<Row>>(Grid);
  /** Whoever moves to the other list and comes back is no longer ticked. */
  readonly ticked = linkedSignal<readonly Row[], readonly Row[]>({
    source: this.rows,
    computation: () => [],
  });
  /** What the search lets through. */
  readonly found = computed(() => this.grid().found());
  /** What a button moves: the ticked rows; while there are none, the first one, which is marked. */
  readonly current = computed(() => {
    const rows = this.found().filter((row) => this.ticked().includes(row));
    return rows.length ? rows : this.found().slice(0, 1);
  });

  protected toggle(row: Row): void {
    this.ticked.update((rows) => (rows.includes(row) ? rows.filter((one) => one !== row) : [...rows, row]));
  }

  protected readonly isChild = isChild;
  protected readonly declined = declined;
  private readonly datacontext = inject(Datacontext);
  protected readonly options = computed(() =>
    this.datacontext.getGridOptions<Row>({
      hideExcel: true,
      hidePdf: true,
      empty: this.empty(),
      selectable: 'multiple',
      // Addresses typed by hand share one id: only the record itself tells rows apart.
      key: 'record',
      rowClass: (row) => (this.current().includes(row) ? 'current' : ''),
      columns: [{ field: 'name', title: 'Nom' }],
    }),
  );
}
