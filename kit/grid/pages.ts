import {
  Component,
  Injectable,
  type Signal,
  afterRenderEffect,
  computed,
  input,
  linkedSignal,
  model,
  signal,
} from '@angular/core';
import { MatPaginator, MatPaginatorIntl } from '@angular/material/paginator';
import type { Grid } from './grid.ts';

@Injectable()
class FrenchPages extends MatPaginatorIntl {
  override itemsPerPageLabel = 'Par page';
  override firstPageLabel = 'Première page';
  override previousPageLabel = 'Page précédente';
  override nextPageLabel = 'Page suivante';
  override lastPageLabel = 'Dernière page';
  override getRangeLabel = (page: number, size: number, total: number): string =>
    total ? `${page * size + 1} à ${Math.min((page + 1) * size, total)} sur ${total}` : '';
}

/**
 * Stands above a grid whose rows the server gives page by page:
 * `<app-grid-pages [total]="total()" [(page)]="page" />`. After a change load the page, then call `scrollToTop()` of the
 * grid. Search, filters and exports would see one page only: leave them out there.
 */
@Component({
  selector: 'app-grid-pages',
  imports: [MatPaginator],
  providers: [{ provide: MatPaginatorIntl, useClass: FrenchPages }],
  template: `<mat-paginator
    [length]="total()"
    [pageIndex]="page()"
    [pageSize]="size()"
    [pageSizeOptions]="sizes()"
    [hidePageSize]="sizes().length < 2"
    [showFirstLastButtons]="total() > 4 * size()"
    (page)="size.set($event.pageSize); page.set($event.pageIndex)"
  />`,
  styles: `
    mat-paginator {
      background: none;
    }
  `,
})
export class GridPages {
  readonly total = input.required<number>();
  /** From 0. */
  readonly page = model(0);
  readonly size = model(50);
  readonly sizes = input<readonly number[]>([]);
}

/**
 * Pages of a grid that has all its rows: `readonly pages = pagesOf(this.liste, 100)`. Other rows, another search and
 * another filter begin at their first page.
 * `@if (pages.total() > pages.size) {<app-grid-pages [total]="pages.total()" [size]="pages.size" [(page)]="pages.index" />}`
 * stands above `<app-grid [page]="pages.shown()" …>`.
 */
export function pagesOf<T>(grid: Signal<Grid<T> | undefined>, size: number) {
  const rows = signal<readonly T[]>([]);
  // The grid knows its rows once it stands.
  afterRenderEffect(() => rows.set(grid()?.found() ?? []));
  const index = linkedSignal({ source: rows, computation: () => 0 });
  return {
    size,
    index,
    total: computed(() => rows().length),
    shown: computed(() => ({ index: index(), size })),
  };
}
