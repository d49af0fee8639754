import { Component, booleanAttribute, input } from '@angular/core';
import { Icon } from './icon.ts';

/** A box to read, ticked or not: `<app-tick [on]="ligne.notification" />`. */
@Component({
  selector: 'app-tick',
  template: `
    @if (on()) {
      <app-icon name="fa-check-square" [label]="yes()" />
    } @else {
      <span role="img" [attr.aria-label]="no()"></span>
    }
  `,
  styles: `
    app-icon {
      color: var(--mat-sys-primary);
    }
    span {
      display: inline-block;
      width: 1.05em;
      height: 1.05em;
      margin: 0 0.1em;
      vertical-align: -0.15em;
      border: 1.5px solid var(--mat-sys-outline);
      border-radius: 3px;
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
