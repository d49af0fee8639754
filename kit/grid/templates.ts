import { Directive, TemplateRef, inject, input } from '@angular/core';

interface RowContext<T> {
  $implicit: T;
}

/**
 * `<ng-template gridCell="personne.nom" [of]="enfants()" let-enfant>`: how the cells of one column look.
 * `of` only tells the type of the row.
 */
@Directive({ selector: 'ng-template[gridCell]' })
export class GridCell<T> {
  readonly gridCell = input.required<string>();
  readonly of = input<readonly T[]>();
  readonly template = inject<TemplateRef<RowContext<T>>>(TemplateRef);

  static ngTemplateContextGuard<T>(_: GridCell<T>, _context: unknown): _context is RowContext<T> {
    return true;
  }
}

/** `<ng-template gridHeader="selected">`: what a column shows in place of its title. */
@Directive({ selector: 'ng-template[gridHeader]' })
export class GridHeader {
  readonly gridHeader = input.required<string>();
  readonly template = inject<TemplateRef<unknown>>(TemplateRef);
}

/** `<ng-template gridDetail let-enfant>`: what opens under a row. */
@Directive({ selector: 'ng-template[gridDetail]' })
export class GridDetail<T> {
  readonly of = input<readonly T[]>();
  readonly template = inject<TemplateRef<RowContext<T>>>(TemplateRef);

  static ngTemplateContextGuard<T>(_: GridDetail<T>, _context: unknown): _context is RowContext<T> {
    return true;
  }
}
