import { Component, Injectable, input, model } from '@angular/core';
import { MatPaginator, MatPaginatorIntl } from '@angular/material/paginator';

@Injectable()
class FrenchPages extends MatPaginatorIntl {
  override itemsPerPageLabel = 'Par page';
  override firstPageLabel = 'Première page';
  override previousPageLabel = 'Page précédente';
  override nextPageLabel = 'Page suivante';
  override lastPageLabel = 'Dernière page';
  override getRangeLabel = (page: number, size: number, total: number): string =>
    total ? `${page * size + 1} à ${Math.min((page + 1) * size, total)} de ${total}` : 'Aucun élément';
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
