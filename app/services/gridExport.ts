import { NgTemplateOutlet } from '@angular/common';
import { Component, booleanAttribute, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Grid } from '#kit/grid/grid';
import { Icon } from '#kit/icons/icon';
import { More } from '#kit/layout/more';
import { Common } from '../common/common.ts';

/**
 * `<app-grid-export excel pdf [grid]="liste" />` for a grid `#liste` whose own toolbar is hidden. Not in the phone app.
 * On phones it folds itself; beside other tools it stands in their `app-more`.
 */
@Component({
  selector: 'app-grid-export',
  imports: [Icon, MatButton, More, NgTemplateOutlet],
  template: `
    @if (isOffered) {
      @if (isFolded) {
        <ng-container [ngTemplateOutlet]="buttons" />
      } @else {
        <app-more><ng-container [ngTemplateOutlet]="buttons" /></app-more>
      }
    }
    <ng-template #buttons>
      @if (excel()) {
        <button matButton id="ButtonGridExportExcel" type="button" (click)="grid()?.saveAsExcel()">
          <app-icon name="fa-file-excel" /> Excel
        </button>
      }
      @if (pdf()) {
        <button matButton id="ButtonGridExportPdf" type="button" (click)="grid()?.saveAsPdf()">
          <app-icon name="fa-file-pdf" /> PDF
        </button>
      }
    </ng-template>
  `,
})
export class GridExport<T> {
  readonly grid = input.required<Grid<T> | undefined>();
  readonly excel = input(false, { transform: booleanAttribute });
  readonly pdf = input(false, { transform: booleanAttribute });
  protected readonly isOffered = !inject(Common).isMobile();
  protected readonly isFolded = !!inject(More, { optional: true });
}
