import { Component, booleanAttribute, input } from '@angular/core';
import { Icon } from './icon.ts';

/** A yes to read, or a no: `<app-tick [on]="ligne.notification" />`. Nobody takes it for a box to tick. */
@Component({
  selector: 'app-tick',
  template: `
    @if (on()) {
      <app-icon name="fa-check" [label]="yes()" />
    } @else {
      <span role="img" [attr.aria-label]="no()">–</span>
    }
  `,
  styles: `
    app-icon {
      color: var(--mat-sys-primary);
    }
    span {
      color: var(--app-quiet);
    }
  `,
  imports: [Icon],
})
export class Tick {
  readonly on = input(false, { transform: booleanAttribute });
  /** What the box says to those who don't see it. */
  readonly yes = input('Oui');
  readonly no = input('Non');
}
