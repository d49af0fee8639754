import { Component, computed, input } from '@angular/core';
import { Icon } from '../icons/icon.ts';
import { FieldBase } from './base.ts';

/** `<app-stars label="Humeur" [(value)]="journal.humeur" />`: 1 to 4 stars; a tap on the last one takes them back. */
@Component({
  selector: 'app-stars',
  imports: [Icon],
  template: `
    @if (readonly()) {
      <span role="img" [attr.aria-label]="label() + ' : ' + (value() || 0) + ' sur ' + most()">
        @for (star of stars(); track star) {
          <app-icon name="fa-star" [class.on]="star <= (value() ?? 0)" />
        }
      </span>
    } @else {
      <span role="group" [attr.aria-label]="label()">
        @for (star of stars(); track star) {
          <button
            type="button"
            [disabled]="disabled()"
            [attr.aria-label]="star + (star > 1 ? ' étoiles' : ' étoile')"
            [attr.aria-pressed]="star === value()"
            (click)="value.set(star === value() ? 0 : star)"
          >
            <app-icon name="fa-star" [class.on]="star <= (value() ?? 0)" />
          </button>
        }
      </span>
    }
  `,
  styles: `
    span {
      display: inline-flex;
    }
    button {
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      padding: 0;
      font-size: 1.5rem;
    }
    app-icon {
      color: var(--app-line);
    }
    .on {
      color: #e09600;
    }
  `,
})
export class Stars extends FieldBase<number> {
  readonly most = input(4);
  protected readonly stars = computed(() => Array.from({ length: this.most() }, (_, i) => i + 1));
}
