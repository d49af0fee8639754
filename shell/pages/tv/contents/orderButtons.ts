/*
 * Offers up, down and delete for one row and leaves the work to the parent: nothing is moved or
 * removed here.
 */
import { Component, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';

/** The buttons of one of several things that are shown one after the other. */
@Component({
  selector: 'app-order-buttons',
  template: `
    @if (!first()) {
      <button matIconButton type="button" [attr.aria-label]="'MOVE_UP' | translate" (click)="moved.emit(-1)">
        <app-icon name="fa-arrow-up" />
      </button>
    }
    @if (!last()) {
      <button matIconButton type="button" [attr.aria-label]="'MOVE_DOWN' | translate" (click)="moved.emit(1)">
        <app-icon name="fa-arrow-down" />
      </button>
    }
    <button
      matIconButton
      class="danger"
      type="button"
      [attr.aria-label]="'DELETE' | translate"
      (click)="removed.emit()"
    >
      <app-icon name="fa-trash" />
    </button>
  `,
  styles: ':host { display: contents; }',
  imports: [Icon, MatIconButton, TranslatePipe],
})
export class OrderButtons {
  /**
   * Hides the up button, as `last` hides the down one; a sole row with both set keeps only delete.
   */
  readonly first = input.required<boolean>();
  readonly last = input.required<boolean>();
  /**
   * The step towards the new place: -1 is up, 1 is down, the same values that `swap` takes as its
   * `step`.
   */
  readonly moved = output<1 | -1>();
  readonly removed = output();
}
