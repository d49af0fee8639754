import { Component, booleanAttribute, input, output } from '@angular/core';
import { Icon } from '../icons/icon.ts';

/**
 * `<app-switch label="…" [on]="actif()" (tapped)="toggle()" />`: shows what holds, and leaves the change to its screen,
 * which may refuse it. A box that simply takes its new value is an `app-check`.
 */
@Component({
  selector: 'app-switch',
  template: `
    <button
      type="button"
      role="checkbox"
      [attr.aria-checked]="on()"
      [attr.aria-label]="label()"
      [disabled]="disabled()"
      (click)="tapped.emit()"
    >
      <span class="box">
        @if (on()) {
          <app-icon name="fa-check" />
        }
      </span>
      {{ label() }}
    </button>
  `,
  styles: `
    :host {
      display: block;
    }
    button {
      display: flex;
      gap: 12px;
      align-items: center;
      min-height: 44px;
      padding: 6px 0;
      text-align: start;
    }
    .box {
      display: grid;
      flex: none;
      place-items: center;
      width: 20px;
      height: 20px;
      border: 1.5px solid var(--mat-sys-outline);
      border-radius: 4px;
      font-size: 0.7rem;
      color: var(--mat-sys-on-primary);
    }
    [aria-checked='true'] .box {
      border-color: var(--mat-sys-primary);
      background: var(--mat-sys-primary);
    }
    :disabled {
      opacity: 0.6;
    }
  `,
  imports: [Icon],
})
export class Switch {
  readonly label = input.required<string>();
  readonly on = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly tapped = output();
}
