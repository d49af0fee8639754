import { Component, booleanAttribute, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Grid } from '#kit/grid/grid';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { Common } from '../common/common.ts';

/** `<app-grid-export excel pdf [grid]="liste" />` for a grid `#liste` whose own toolbar is hidden. Not in the phone app. */
@Component({
  selector: 'app-grid-export',
  imports: [Icon, MatButton],
  template: `
    @if (isOffered) {
      @if (excel()) {
        <button
          matButton
          id="ButtonGridExportExcel"
          type="button"
          aria-label="Excel"
          (click)="grid()?.saveAsExcel()"
        >
          <app-icon name="fa-file-excel" />
          @if (isWide()) {
            Excel
          }
        </button>
      }
      @if (pdf()) {
        <button
          matButton
          id="ButtonGridExportPdf"
          type="button"
          aria-label="PDF"
          (click)="grid()?.saveAsPdf()"
        >
          <app-icon name="fa-file-pdf" />
          @if (isWide()) {
            PDF
          }
        </button>
      }
    }
  `,
})
export class GridExport<T> {
  readonly grid = input.required<Grid<T> | undefined>();
  readonly excel = input(false, { transform: booleanAttribute });
  readonly pdf = input(false, { transform: booleanAttribute });
  protected readonly isOffered = !inject(Common).isMobile();
  protected readonly isWide = media('(min-width: 768px)');
}
