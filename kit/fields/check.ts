import { Component, computed, input } from '@angular/core';
import { Tick } from '../icons/tick.ts';
import { FieldBase } from './base.ts';

/**
 * `<app-check label="Remplaçant" [(value)]="personne.actif" />`: yes or no.
 * Many fields hold 1 and 0: `[on]="1" [off]="0"`.
 */
@Component({
  selector: 'app-check',
  template: `
    @if (readonly()) {
      <span class="read"><app-tick [on]="isOn()" /> {{ label() }}</span>
    } @else {
      <label [for]="id">
        <input
          #box
          type="checkbox"
          [id]="id"
          [checked]="isOn()"
          [disabled]="disabled()"
          [attr.aria-invalid]="!!problems().length || null"
          (change)="value.set(box.checked ? on() : off())"
        />
        {{ label() }}
      </label>
    }
    @for (problem of told(); track $index) {
      <p role="alert">{{ problem }}</p>
    } @empty {
      @if (hint()) {
        <p class="hint">{{ hint() }}</p>
      }
    }
  `,
  styles: `
    label,
    .read {
      display: inline-flex;
      gap: 10px;
      align-items: center;
      min-height: 44px;
    }
    app-tick {
      width: 20px;
      text-align: center;
    }
    input {
      flex: none;
      width: 20px;
      height: 20px;
      margin: 0;
    }
    p {
      margin: 0 0 0 30px;
      font: var(--mat-sys-body-small);
      color: var(--app-danger);
    }
    .hint {
      color: var(--app-quiet);
    }
  `,
  imports: [Tick],
})
export class CheckField<V = boolean> extends FieldBase<V> {
  readonly on = input<V>(true as V);
  readonly off = input<V>(false as V);
  /** A number and its text form are the same answer. */
  protected readonly isOn = computed(() => String(this.value()) === String(this.on()));
}
